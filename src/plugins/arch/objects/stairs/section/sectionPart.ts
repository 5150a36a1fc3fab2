import { isCid } from '#common/ids.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import type { CloneOptions } from '#database/entities/block/copies.ts'
import { atOrigin, combined, type Placement, placementOf } from '#database/entities/block/placement.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { rotateVector, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { ArchType } from '../../../shared/names.ts'
import { DbPlanStair } from '../stair.ts'
import type { Segment } from './rail.ts'
import type { FlightProps, PanelProps, Slots } from './sectionProps.ts'

interface PartProps {
  position: Point
  connectIds: Slots
  surfaceLayerId: string
}

export const lineRecords = (lines: readonly Segment[], more: object = {}): TemplateRecord[] =>
  lines.map(([{ x: x1, y: y1 }, { x: x2, y: y2 }]) => ({
    typeName: 'line',
    ...{ x1, y1, x2, y2 },
    color: 'ByBlock',
    ...more,
  }))

/**
 * What flights and landings of a section have in common. They keep their place in their parameters. One that was turned
 * has turned axes about the origin of the drawing, so that parts which were turned together still compare by their
 * parameters.
 */
export abstract class DbSectionPart<P extends PartProps> extends DbPlanStair<P> {
  static override readonly points = ['position']
  static override readonly refs: readonly RefPath[] = [
    { path: 'customedProps.connectIds[]' },
    { path: 'customedProps.surfaceLayerId', type: RefIdType.Layer },
  ]

  /** Objects that a command shows with this one before any of them is stored. */
  declare protected cachedEntities?: readonly (DbEntity | undefined)[]

  /** Round what the section cuts of it; empty when it stands behind. */
  abstract cutOutline(): Point[]
  /** Its sizes after it was scaled; the place is seen to. */
  protected abstract scaledProps(factor: number): P
  /** Its mirror image about the vertical through the origin. */
  protected abstract mirroredProps(props: P): P
  /** Upright on the other side of a level. */
  protected abstract flippedProps(level: number): P

  protected override get contentKeys(): readonly string[] {
    return ['customedProps', 'layerId', 'opacity']
  }
  /** How hidden the content is; what no record tells follows the layer. */
  protected get look(): object {
    const { opacity } = this.attrs
    return opacity === undefined ? {} : { opacity }
  }
  protected get finishLook(): object {
    const { surfaceLayerId } = this.customedProps
    return surfaceLayerId ? { ...this.look, layerId: surfaceLayerId, color: 'ByLayer' } : this.look
  }

  // ----- what it is joined to -----

  setConnectEntities(entities: readonly DbEntity[]): void {
    this.cachedEntities = entities
    this.needUpdateAnonymous = true
  }
  /** What stands in a slot. While the object is only shown, the command says so, and the record doesn't count. */
  connected(slot: number): DbEntity | undefined {
    const name = this.customedProps.connectIds[slot]
    const found =
      this.status === 'preview'
        ? this.cachedEntities?.[slot]
        : name
          ? (this._drawing.getObject(name) as DbEntity | undefined)
          : undefined
    return found?.isDestroyed() ? undefined : found
  }
  /** While a grip is dragged, a copy is shown: it stands where its source does. */
  override clone(options?: CloneOptions): this {
    const copy = super.clone(options)
    copy.cachedEntities = [this.connected(0), this.connected(1)]
    return copy
  }
  /** Parts with other axes have nothing to do with each other. */
  sharesAxes({ attrs }: DbEntity): boolean {
    const own = this.attrs
    const isAlike = attrs.sx === own.sx && attrs.sy === own.sy && samePoint(attrs.position, own.position)
    return isAlike && Math.abs(Math.sin(toRadian(attrs.rotate - own.rotate) / 2)) < 1e-9
  }
  /** Each slot keeps its place. */
  private writeSlots(change: (name: string) => string | null, isQuiet: boolean): void {
    const { customedProps } = this
    const connectIds = customedProps.connectIds.map((name) => (name ? change(name) : null))
    if (connectIds.every((name, i) => name === customedProps.connectIds[i])) return
    this.replaceAttrs({ ...this.attrs, customedProps: { ...customedProps, connectIds } }, isQuiet)
  }
  override dropLoneRefs(partners: ReadonlySet<string>): void {
    this.writeSlots((name) => (partners.has(name) ? name : null), false)
  }
  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    // What has no identifier by now was never stored.
    this.writeSlots((name) => (isCid(name) ? null : name), true)
    const { customedProps } = this
    if (isCid(customedProps.surfaceLayerId))
      this.replaceAttrs({ ...this.attrs, customedProps: { ...customedProps, surfaceLayerId: '' } }, true)
  }

  // ----- moving -----

  protected override writePlacement(_place: Partial<Placement>, tf: () => MatrixRecord, skip?: boolean): void {
    const whole = combined(tf(), this.getTransformMatrix())
    const similarity = similarityOf(whole)
    if (!similarity) {
      // Only a block with uneven scales does that.
      this.replaceAttrs({ ...this.attrs, ...placementOf(whole, this.attrs.sy) }, skip)
      return
    }
    const { factor, mirrors } = similarity
    const { rotate } = placementOf(whole)
    const turn = Math.abs(rotate) < 1e-9 ? 0 : rotate
    const sized = Math.abs(factor - 1) < 1e-9 ? this.customedProps : this.scaledProps(factor)
    const turned = mirrors ? this.mirroredProps({ ...sized, position: { x: 0, y: 0 } }) : sized
    // The origin of the parameters, seen along the new axes.
    const { x, y } = transform(this.customedProps.position, whole)
    const own = rotateVector({ x, y }, -toRadian(turn))
    const position = mirrors ? { x: own.x + turned.position.x, y: own.y } : own
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), rotate: turn, customedProps: { ...turned, position } }, skip)
  }
  /** What is shown lies along its own axes. */
  protected override moveContent(offset: Point): void {
    super.moveContent(rotateVector(offset, -toRadian(this.attrs.rotate)))
  }
  /** Upright parts have a mirror image beside them and one above them; about a slanted line they stay as they are. */
  override mirror(p1: Point, p2: Point): void {
    const [start, end] = [p1, p2].map((point) => this.toOwnFrame(point))
    const { x, y } = sub(end, start)
    const tol = DEFAULT_TOL * Math.hypot(x, y)
    if (Math.abs(x) <= tol) super.mirror(p1, p2)
    else if (Math.abs(y) <= tol) this.writeProps(this.flippedProps(start.y))
  }
}

export type Flight = DbSectionPart<FlightProps>
export type Panel = DbSectionPart<PanelProps>
export type Part = Flight | Panel

export const isFlight = (object: DbObject): object is Flight => object.typeName === ArchType.SECTION_STAIRCASE
export const isPanel = (object: DbObject): object is Panel => object.typeName === ArchType.SECTION_PANEL
export const isPart = (object: DbObject): object is Part => isFlight(object) || isPanel(object)
