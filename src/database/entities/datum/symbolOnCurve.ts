import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import {
  add,
  cross,
  dot,
  length,
  mul,
  negate,
  rotateVector,
  samePoint,
  sub,
  transform,
  unit,
} from '#geometry/base/vec.ts'
import { curveUnder, followCurves, type Sitting } from '../base/attached.ts'
import { carriedAlong, footOn, isLeftOrInside, nearestPlace, type Place, piecesOf } from '../base/standing.ts'
import { turnOf } from '../base/motions.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '../block/customBlockEntity.ts'
import { atOrigin, combined, type Placement } from '../block/placement.ts'

/** The curve that a symbol sits on, and where. Points are offsets from the symbol's position. */
export interface RefEnt {
  id?: string
  /** On which side of the curve the symbol lies: left of a line, inside a circle. */
  dir?: boolean
  /** On a line the part of its length, on a circle the angle. */
  t?: number
  /** Which segment of an outline. */
  snapIndex?: number
  /** The end of the curve, when the symbol sits beyond it. */
  extendPoint?: Point
}

export interface OnCurveProps {
  /** The end of the lead's first segment, or the direction in which the symbol stands. */
  symbolPoint: Point
  refEnt?: RefEnt
  styleId?: string
  /** Of the user's coordinate system when it was made, in degrees. */
  drawingRotate: number
}

const ORIGIN: Point = { x: 0, y: 0 }

/** What a symbol keeps of a place on its curve. */
export function refEntAt(curve: DbEntity, place: Place, symbolPoint: Point): RefEnt {
  const { index, t, point, beyond } = place
  return {
    id: curve.selId,
    dir: isLeftOrInside(piecesOf(curve), index, add(point, symbolPoint)),
    t,
    snapIndex: index,
    ...(beyond && { extendPoint: sub(beyond, point) }),
  }
}

/** The offset of a symbol that stands square to the curve, as far away as a point and on its side. */
export function squareOffset({ point, angle }: Place, to: Point, least = 0): Point {
  const up = { x: -Math.sin(angle), y: Math.cos(angle) }
  const height = dot(sub(to, point), up)
  return mul(up, Math.abs(height) < least ? (height < 0 ? -least : least) : height)
}

/** From the end of its curve to a symbol beyond it. Square to the curve stands the symbol, so that its bow is known. */
export function extensionLines({ refEnt, symbolPoint }: OnCurveProps, more = 0): TemplateRecord[] {
  const end = refEnt?.extendPoint
  if (!end || samePoint(end, ORIGIN)) return []
  const size = length(symbolPoint)
  const normal = size ? mul(symbolPoint, 1 / size) : ORIGIN
  const bow = dot(end, normal)
  if (Math.abs(bow) < 1e-6 * length(end)) {
    const stop = mul(unit(negate(end)), more)
    return [{ typeName: ObjectNameEnum.Line, x1: end.x, y1: end.y, x2: stop.x, y2: stop.y }]
  }
  const offset = dot(end, end) / (2 * bow)
  const center = mul(normal, offset)
  const radius = Math.abs(offset)
  const isClockwise = cross(sub(end, center), negate(center)) < 0
  const stop = add(center, rotateVector(negate(center), ((isClockwise ? -1 : 1) * more) / radius))
  return [{ typeName: ObjectNameEnum.Arc, start: end, end: stop, radius, isLargeArc: false, isSweep: isClockwise }]
}

/** The base of symbols that stand on a line, an arc or a circle, and follow it. All that is written stays upright. */
export abstract class DbSymbolOnCurve<P extends OnCurveProps = OnCurveProps>
  extends DbCustomBlockEntity<P>
  implements Sitting
{
  static override readonly refs: readonly RefPath[] = [
    ...DbCustomBlockEntity.refs,
    { path: 'customedProps.refEnt.id', lone: 'drop' },
  ]

  /** Parameters that are offsets from the position, a list or a single one each. */
  protected abstract readonly offsetKeys: readonly string[]
  /** What grows with the symbol. */
  protected abstract scaledProps(props: P, factor: number): Partial<P>

  override beforeSetAttrs(record: CustomAttrs<P>): CustomAttrs<P> {
    this._drawing.followers.add(followCurves, 'hosted')
    return super.beforeSetAttrs(record)
  }

  // ----- moving -----

  /** `map` gets each offset. */
  protected mappedOffsets(map: (offset: Point) => Point): Partial<P> {
    const { customedProps } = this
    const { refEnt } = customedProps
    const changes: Record<string, unknown> = {}
    for (const key of this.offsetKeys) {
      const value = (customedProps as Record<string, unknown>)[key] as Point | Point[] | undefined
      if (value) changes[key] = Array.isArray(value) ? value.map(map) : map(value)
    }
    if (refEnt?.extendPoint) changes.refEnt = { ...refEnt, extendPoint: map(refEnt.extendPoint) }
    return changes as Partial<P>
  }

  protected override writePlacement(
    _place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // Others may have placed the block: what is seen is what is moved.
    const whole = combined(tf(), this.getTransformMatrix())
    const linear = { ...whole, tx: 0, ty: 0 }
    const { customedProps } = this
    const factor = Matrix.calcScaleValue(whole)
    const props = {
      ...customedProps,
      ...(Math.abs(factor - 1) > 1e-9 && this.scaledProps(customedProps, factor)),
      ...this.mappedOffsets((offset) => transform(offset, linear)),
    }
    const position = transform(ORIGIN, whole)
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), position, customedProps: props }, skipChangedKeys)
  }

  /** In a turned block the writing turns with the rest. */
  override placeBy(tf: MatrixRecord): void {
    this.transformBy(tf)
    const turn = turnOf(tf)
    if (turn)
      this.updateCustomedProps((props) => {
        props.drawingRotate += turn
      })
  }

  // ----- its curve -----

  followCurve(curve: DbEntity, former: DbEntity): void {
    const { attrs, customedProps } = this
    const carried = carriedAlong(curve, former, attrs.position, customedProps.refEnt?.snapIndex)
    if (!carried) return
    const { place, turn } = carried
    const offsets = this.mappedOffsets((offset) => rotateVector(offset, turn))
    this.standAt(curve, place, offsets)
  }
  protected standAt(curve: DbEntity, place: Place, changes: Partial<P>): void {
    const props = { ...this.customedProps, ...changes }
    const refEnt = refEntAt(curve, place, props.symbolPoint)
    this.replaceAttrs({ ...this.attrs, position: place.point, customedProps: { ...props, refEnt } })
  }

  leaveCurve(): void {
    const { refEnt: _none, ...props } = this.customedProps
    this.replaceAttrs({ ...this.attrs, customedProps: props as P })
  }

  /** Its foot slides along the curve; without one the whole symbol moves. */
  protected slideTo(point: Point): void {
    const curve = curveUnder(this)
    const pieces = curve ? piecesOf(curve) : []
    const { snapIndex = 0 } = this.customedProps.refEnt ?? {}
    const place = pieces[snapIndex] ? footOn(pieces, snapIndex, point) : nearestPlace(pieces, point)
    if (!curve || !place) {
      this.replaceAttrs({ ...this.attrs, position: { x: point.x, y: point.y } })
      return
    }
    const before = footOn(pieces, place.index, this.attrs.position)
    const turn = place.angle - before.angle
    this.standAt(
      curve,
      place,
      this.mappedOffsets((offset) => rotateVector(offset, turn)),
    )
  }
  /** Its head goes to a point. On a curve it stays square to it, and the foot goes along. */
  protected leadTo(point: Point): void {
    const curve = curveUnder(this)
    const pieces = curve ? piecesOf(curve) : []
    const { refEnt } = this.customedProps
    const index = pieces[refEnt?.snapIndex ?? 0] ? (refEnt?.snapIndex ?? 0) : nearestPlace(pieces, point)?.index
    if (!curve || index === undefined) {
      const symbolPoint = sub(point, this.attrs.position)
      this.updateCustomedProps((props) => {
        props.symbolPoint = symbolPoint
      })
      return
    }
    const place = footOn(pieces, index, point)
    this.standAt(curve, place, { symbolPoint: squareOffset(place, point) } as Partial<P>)
  }

  // ----- grips -----

  protected get leadOffsets(): Point[] {
    return [ORIGIN, this.customedProps.symbolPoint]
  }
  override getRelativeGripPoints(): GripPoint[] {
    return this.leadOffsets
  }

  override setProperty(key: string, value: unknown): void {
    if (!this.dragsPosition(key, value)) super.setProperty(key, value)
  }
}
