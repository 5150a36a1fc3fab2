import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'
import type { TextOffset } from '#database/entities/device/device.ts'
import { isDefaultBbox } from '#geometry/base/bboxMath.ts'
import { directionAngle, toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { type Axis, travelAt } from '../joints/axis.ts'
import type { ConnectionLine } from '../lines/contacts.ts'
import { DbBaseDevice, lineRefs } from '../lines/device.ts'

export interface ValveParams {
  /** The symbol of the library that it is drawn with. */
  symbolId?: string
  /** The one pipe on which it sits. */
  pipeId?: string
  /** How much of the pipe it takes up; without it as much as the symbol is wide. */
  horizontalLength?: number
}

/** What sits on one pipe, opens it without dividing it, and goes with it. */
export class DbBaseWsdValve<P extends ValveParams = ValveParams> extends DbBaseDevice<P> {
  static override readonly lineField: string = 'pipeId'
  static override readonly refs: readonly RefPath[] = lineRefs('pipeId')

  override isLikePillar(): boolean {
    return false
  }
}

/** In degrees, along the pipe at the point of it where the valve is put. */
export const valveAngle = (axis: Axis, foot: Point): number =>
  toDegree(directionAngle({ x: 0, y: 0 }, travelAt(axis, foot)))

/** A valve drawn with a symbol of the library, which the pipe enters on both sides, and with texts beside it. */
export class DbBaseValve<P extends ValveParams = ValveParams> extends DbBaseWsdValve<P> {
  static override readonly refs: readonly RefPath[] = [
    ...lineRefs('pipeId'),
    { path: 'customedProps.symbolId', type: RefIdType.Symbol },
  ]

  private get symbol(): DbBaseExtract | undefined {
    return this._drawing.getSymbol(this.customedProps.symbolId) as DbBaseExtract | undefined
  }
  /** In its own frame, where the pipe runs along the x axis. */
  private get halfLength(): number {
    const { horizontalLength } = this.customedProps
    if (horizontalLength) return horizontalLength / 2 / Math.abs(this.attrs.sx)
    const box = this.symbol?.bbox()
    return box && !isDefaultBbox(box) ? Math.max(-box.minX, box.maxX, 0) : 0
  }
  override gapOn(_line: ConnectionLine): number {
    return 2 * this.halfLength * Math.abs(this.attrs.sx)
  }

  /** What it takes up of its pipe grows with it. */
  protected resizeLength(formerScale: number, skipChangedKeys?: boolean): void {
    const { horizontalLength } = this.customedProps
    const factor = Math.abs(this.attrs.sx / formerScale)
    if (!horizontalLength || factor === 1 || !Number.isFinite(factor)) return
    const customedProps = { ...this.customedProps, horizontalLength: horizontalLength * factor }
    this.replaceAttrs({ ...this.attrs, customedProps }, skipChangedKeys)
  }
  protected override writePlacement(place: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean) {
    const { sx } = this.attrs
    super.writePlacement(place, tf, skipChangedKeys)
    this.resizeLength(sx, skipChangedKeys)
  }
  override drawingRatioChange(ratio: number): void {
    const { sx } = this.attrs
    super.drawingRatioChange(ratio)
    this.resizeLength(sx)
  }

  /** From the ends of the pipe to where the symbol begins. A symbol that the pipe misses has none. */
  private flanges(): TemplateRecord[] {
    const reach = this.halfLength
    const wire = { x1: -reach, y1: 0, x2: reach, y2: 0 }
    const pipe = reach && this._drawing.createTempEntity(ObjectNameEnum.Line, wire)
    const met = pipe ? (this.symbol?.entities() ?? []).flatMap((entity) => entity.intersectWith(pipe)) : []
    if (!met.length) return []
    const places = met.map(({ x }) => x)
    const spans = [
      [-reach, Math.min(...places)],
      [Math.max(...places), reach],
    ]
    return spans
      .filter(([from, to]) => to - from > 1e-6)
      .map(([x1, x2]) => ({ typeName: ObjectNameEnum.Line, x1, y1: 0, x2, y2: 0 }))
  }

  override buildTemplateEntitiesAttributes({ symbolId }: P): TemplateRecord[] {
    return symbolId ? [{ typeName: ObjectNameEnum.BlockReference, symbolId }, ...this.flanges()] : []
  }

  /** Puts its texts where they stand beside the symbol. Other things that belong to it stay. */
  updateAnos(places: readonly TextOffset[]): void {
    const { position, rotate, sx, sy } = this.attrs
    const texts = this.childEntities().filter((child: DbEntity) => child.isText)
    texts.forEach((text, i) => {
      const place = places[i]
      if (!place) return
      const offset = rotateVector({ x: place.x * sx, y: place.y * sy }, toRadian(rotate))
      const fontSize = (Number(place.fontSize ?? text.attrs.fontSize) * sx) / 1.5
      text.replaceAttrs({
        ...text.attrs,
        position: add(position, offset),
        ...(Number.isFinite(fontSize) && { fontSize }),
      })
    })
    this.clearCaches()
  }
}
