/*
 * Holds a named line pattern as an object of the drawing, which registers itself there when
 * created, is taken out by name when destroyed, and hands its lines to hatches as flat lists of
 * numbers.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import type { PatternLineData } from './patternLines.ts'

export interface PatternLineAttrs {
  /** Degrees. */
  dlineAngle: number
  basePoint: Point
  patternOffset: Point
  dashes: number[]
}

export interface HatchPatternAttrs extends ObjectAttrs {
  name: string
  patternLines: PatternLineAttrs[]
}

/** A pattern that somebody made for this drawing. */
export class DbHatchPattern extends DbObject<HatchPatternAttrs> {
  static override readonly typeName = ObjectNameEnum.HatchPattern
  static override readonly drawingAttributeName = 'hatchPatterns'

  override beforeSetAttrs(record: HatchPatternAttrs): HatchPatternAttrs {
    // Missing lines or dashes become empty lists, since getPatternLinesData maps the one and
    // spreads the other.
    const patternLines = (record.patternLines ?? []).map((line) => ({ ...line, dashes: line.dashes ?? [] }))
    return super.beforeSetAttrs({ ...record, patternLines })
  }

  override onCreate(attrs?: HatchPatternAttrs): void {
    // The record is set first, so that the pattern has its name when the drawing takes it in.
    this.reset(attrs)
    this._drawing.addHatchPattern(this)
  }

  override onDestroy(noRender?: boolean): void {
    super.onDestroy(noRender)
    this._drawing.deleteHatchPattern(this.attrs.name)
  }

  getPatternLinesData(): PatternLineData[] {
    const known = this.getCache<PatternLineData[]>('lines')
    if (known) return known
    // Angle 45, base (1, 2), offset (0, 3) and dashes 4 and -1 give [45, 1, 2, 0, 3, 4, -1].
    const lines = this.attrs.patternLines.map(({ dlineAngle, basePoint, patternOffset, dashes }) => {
      return [dlineAngle, basePoint.x, basePoint.y, patternOffset.x, patternOffset.y, ...dashes]
    })
    return this.setCache('lines', lines) as PatternLineData[]
  }
}
