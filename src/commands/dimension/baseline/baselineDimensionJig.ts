import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbLinearDimension } from '#database/entities/dimension/linear.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, dot, leftNormal, mul, sub } from '#geometry/base/vec.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import { direction, footOnLine } from '#geometry/line/lineMath.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import type { DimensionRecord } from '../kind.ts'

export interface BaselineDimensions {
  dims: DimensionRecord[]
}

/** The dimension that the next one stands on, and the measured point that they share. */
interface Base {
  dimension: DbLinearDimension
  from: Point
}

const NEXT = 'next'
const MADE = 'made'
/** What a dimension has of the one below it. */
const shared = ['layerId', 'color', 'lineType', 'lineWeight', 'styleId', 'dimensionInfo', 'readAxis'] as const

/** How far the text of a dimension reaches beyond its line on one side. One that was put elsewhere by hand is in nobody's way. */
function textBeyond(dimension: DbLinearDimension, outwards: Point): number {
  const { dimLinePoint, textPt, defaultTextPt } = dimension.attrs
  if (textPt && defaultTextPt === false) return 0
  const corners = dimension.getEditTexts().flatMap((text) => text.polygonBorder())
  return Math.max(0, ...corners.map((corner) => dot(sub(corner, dimLinePoint), outwards)))
}

/** The next dimension from the same measured point: its line is one step farther out, and no text runs into another line. */
export function dimensionAbove({ dimension, from }: Base, to: Point): DimensionRecord | undefined {
  const { attrs } = dimension
  const ends: [Point, Point] = [dimension.getOtherDimLinePoint(), attrs.dimLinePoint]
  const way = direction(...ends)
  if (Math.abs(dot(sub(to, from), way)) < 1e-6) return undefined
  const up = leftNormal(way)
  const geo = dimension.toGeoDimension()
  const isBelow = dot(sub(attrs.dimLinePoint, attrs.linePoint2), up) < 0
  const outwards = mul(up, isBelow ? -1 : 1)
  const own = Object.fromEntries(shared.flatMap((key) => (attrs[key] === undefined ? [] : [[key, attrs[key]]])))
  const atDistance = (step: number) => {
    const place = add(attrs.dimLinePoint, mul(outwards, step))
    return {
      ...own,
      linePoint1: from,
      linePoint2: { x: to.x, y: to.y },
      dimLinePoint: footOnLine(place, add(place, way), to),
      rotation: attrs.rotation ?? directionAngle(...ends),
      defaultTextPt: true,
    }
  }
  const { dimensionLine, extendLine } = geo.lineStyle()
  const usual = dimensionLine.dimdli * geo.getDimScale()
  const { RotatedDimension: typeName } = ObjectNameEnum
  // Below an object the letters stand on the inner side of their line, where extension lines end.
  const next = dimension.drawing.createTempEntity<DbLinearDimension>(typeName, atDistance(usual))
  const inwards = textBeyond(next, mul(outwards, -1))
  const lines = inwards && extendLine.beyondLength * geo.getDimScale()
  const texts = Math.max(textBeyond(dimension, outwards), lines) + inwards
  return { typeName, ...atDistance(Math.max(usual, texts && texts + geo.textGap)) }
}

/** Asks for a dimension and then for points; an empty Enter asks for another dimension, and a second one ends. */
export class BaselineDimensionJig extends BaseJig<BaselineDimensions> {
  private made: (DimensionRecord & { base: Base })[] = []
  private shown: DbLinearDimension[] = []
  private base?: Base
  private next?: DimensionRecord
  private hit?: DbLinearDimension

  override onStartStage(): void {
    const { base } = this
    this.startPos = base?.from
    this.setCursor(base ? 'cross' : 'rect')
    this.setIsUseSnapControls(Boolean(base))
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: !base })
    this.setMessage(
      base
        ? this.text('cmd.specify.A', { A: 'cmd.dimension.extensionLineOrigin.second' })
        : this.text('cmd.select.A', { A: 'cmd.dimension.baseDimensionLowerCase' }),
    )
  }

  /** Also one that this command has made. */
  private dimensionAt(pos: Point): DbLinearDimension | undefined {
    const rect = this.view.getSelectRect(pos)
    const isMeant = (entity: DbEntity) => entity instanceof DbLinearDimension
    return (this.shown.findLast((one) => one.isIntersectedWith(rect)) ??
      this.view.getSelectUtil().setRequireEditable(false).setFilterFunction(isMeant).getEntityByPos(pos)) as
      | DbLinearDimension
      | undefined
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    if (!this.base) {
      this.hit = point && this.dimensionAt(point)
      return
    }
    this.next = point && dimensionAbove(this.base, point)
    this.setPreviewEntity(NEXT, this.next as PreviewRecord | undefined)
  }

  override canMoveToNextStage(): boolean {
    const { nextPos, values, base, next, hit } = this
    if (!(nextPos || values.typed)) return false
    if (base ? next : hit) return true
    this.setHint(this.text('tips.draw.impossible'))
    return false
  }

  override onStopStage(): void {
    const { base, next, hit, lastPos } = this
    if (!base && hit && lastPos) {
      const { linePoint1, linePoint2 } = hit.attrs
      this.base = { dimension: hit, from: hit.isPtCloseLine1(lastPos) ? linePoint1 : linePoint2 }
    } else if (base && next) {
      this.made.push({ ...next, base })
      this.showMade()
      this.base = { dimension: this.shown[this.shown.length - 1], from: base.from }
    }
    this.next = undefined
    this.setPreviewEntity(NEXT)
  }
  private showMade(): void {
    const records = this.made.map(({ base: _base, ...record }) => record as PreviewRecord)
    this.shown = (this.setPreviewEntities(MADE, records) ?? []) as DbLinearDimension[]
  }

  override onEnterEmpty(): void {
    if (this.base) {
      this.base = undefined
      this.setPreviewEntity(NEXT)
      this.resetStage()
    } else this.cancel()
  }

  override confirmed(): BaselineDimensions | undefined {
    return this.made.length ? { dims: this.made.map(({ base: _base, ...record }) => record) } : undefined
  }

  override undo(): void {
    const last = this.made.pop()
    this.base = last?.base
    this.showMade()
    this.resetStage()
  }
}
