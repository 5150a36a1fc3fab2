/*
 * Gives a drawing its endless lines, held as a base point and a unit direction. Geometry,
 * rendering and the grips start from these two attributes, while moving a grip goes back through
 * the inherited moveBase and pointTo. Trimming and offsetting leave the line as it is and hand
 * back preview or temporary entities.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import { negate } from '#geometry/base/vec.ts'
import { GeoXLine, type SidedPoint } from '#geometry/line/xline.ts'
import { lineRecord } from '../line/edit.ts'
import { DbUnboundedLine, GRIP_DISTANCE } from '../base/unbounded.ts'

/** A construction line: without end on both sides of its base point. */
export class DbXLine extends DbUnboundedLine<GeoXLine> {
  static override readonly typeName: string = ObjectNameEnum.XLine
  static override readonly drawingAttributeName: string = 'xLines'

  protected makeGeo(): GeoXLine {
    return new GeoXLine(this.attrs.basePoint, this.attrs.unitDir)
  }

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    return renderer.drawXLine(...this.drawnLine(options, style))
  }

  override getMidPoints(): Point[] {
    return [this.attrs.basePoint]
  }

  override getGripPoints(): Point[] {
    // The order is a contract with moveGripPointsAt, which knows the grips by index: 0 is the
    // base, 1 and 2 lie at GRIP_DISTANCE on either side of it.
    return [this.attrs.basePoint, this.pointAt(GRIP_DISTANCE), this.pointAt(-GRIP_DISTANCE)]
  }

  override moveGripPointsAt(index: number, newPos: Point): void {
    if (index === 0) this.moveBase(newPos)
    if (index === 1 || index === 2) this.pointTo(newPos)
  }

  /** What a trim takes away: one side from a point on, or the stretch between two. */
  override createTrimPreviewEntity([from, to]: SidedPoint[]): DbEntity | undefined {
    if (!from) return undefined
    const style = this.inheritedAttrs()
    if (to) return this._drawing.createPreviewEntity(ObjectNameEnum.Line, { ...style, ...lineRecord(from, to) })
    const { unitDir } = this.attrs
    // With one point the part taken away is a ray from there. For unitDir (1, 0) and a point at
    // (5, 0), type '+' gives a ray along (1, 0), the other type one along (-1, 0).
    return this._drawing.createPreviewEntity(ObjectNameEnum.Ray, {
      ...style,
      basePoint: { x: from.x, y: from.y },
      unitDir: from.type === '+' ? unitDir : negate(unitDir),
    })
  }

  /** To the right for a positive distance, or towards the point. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    const { basePoint, unitDir } = this.toGeo().getOffsetCurves(this.offsetDistance(d, point))
    return [this._drawing.createTempEntity(this.typeName, { basePoint, unitDir })]
  }
}

export const isDbXLine = (object: unknown): object is DbXLine => object instanceof DbXLine
