import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { expandBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { entityOf } from '#database/entities/block/nestedRecords.ts'
import { isIdentity } from '#database/entities/block/placement.ts'
import { type Axis, type End, transformedAxis } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import { type ConnectionLine, type Device, isDevice, isNamed, linked } from './contacts.ts'
import { besides, type Neighbour, redrawNeighbours, type Watcher, watch } from './beside.ts'
import { followLines } from './relations.ts'

export interface LineParams {
  /** What sits on it. */
  connectIds: string[]
}

/**
 * The base of what runs straight or round from one joint to the next and carries devices: pipes, ducts, trays, beams. All
 * of them are divided, joined and tied to their devices by one pass before each commit.
 */
export abstract class DbBaseConnectionLineEntity<P extends LineParams = LineParams & Record<string, any>>
  extends DbCustomBlockEntity<P>
  implements ConnectionLine, Neighbour, Watcher
{
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.connectIds[]', lone: 'drop' }]

  declare watchers?: Set<Watcher>
  declare seenAs?: object | null
  get isNeighbour(): true {
    return true
  }

  override onInitialized(): void {
    this._drawing.followers.add(followLines)
    redrawNeighbours(this._drawing)
  }

  // ----- what a class gives -----

  abstract getGeoLine(): Axis
  abstract setByGeoLine(axis: Axis): void
  abstract get formerAxis(): Axis | undefined
  abstract get jointKeys(): readonly string[]

  isMyDevice(_entity: DbEntity): boolean {
    return true
  }
  canBreakWithOtherLineModel(_other: ConnectionLine, _point: Point): boolean {
    return false
  }
  isAlike(_end: End, _other: ConnectionLine, _itsEnd: End): boolean {
    return false
  }
  keepStretch(_from: Point, _to: Point): void {}
  takeOver(_other: ConnectionLine): void {}

  // ----- line -----

  get geoLine(): Axis {
    return this.getGeoLine()
  }
  /** Of the line that is seen: a block may have placed it. */
  get axis(): Axis {
    const matrix = this.getTransformMatrix()
    return isIdentity(matrix) ? this.getGeoLine() : transformedAxis(this.getGeoLine(), matrix)
  }
  override toGeo(): Axis {
    return this.axis
  }
  /** From the parameters alone: what is drawn may depend on neighbours that aren't loaded yet. */
  override calculateBbox(): Bbox {
    return this.axis.getBbox()
  }
  override takePlacement(): void {
    if (!isIdentity(this.getTransformMatrix())) this.writePlacement(this.attrs, () => new Matrix())
  }
  /** In a block the whole line is placed, widths and all. */
  override placeBy(tf: MatrixRecord): void {
    this.replaceAttrs({ ...this.attrs, ...this.placementAfter(tf) })
  }

  /** Puts some parameters in place of the present ones. */
  write(changes: Partial<P>): void {
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } })
  }

  // ----- what it shows of others beside it -----

  showsBeside(_other: DbEntity): boolean {
    return false
  }
  /** What is drawn because of them, in place of what is stored; nothing when that is the same. */
  protected recordsBeside(_others: readonly DbEntity[]): TemplateRecord[] | undefined {
    return undefined
  }
  forgetNeighbours(): void {
    this.setCache('beside', null)
    this.clearEntities()
  }
  protected override blockContent(): DbEntity[] {
    if (this.status !== 'normal') return super.blockContent()
    const known = this.getCache<{ content?: DbEntity[] }>('beside')
    if (known) return known.content ?? super.blockContent()
    const others = watch(this, expandBbox(this.axis.getBbox(), JOINT))
    const records = others.length ? this.recordsBeside(others) : undefined
    const parent_id = this.definition?.selId
    const content = records?.flatMap((record) => entityOf(this._drawing, { ...record, parent_id }, 'temp') ?? [])
    // Nobody tells when something changes in a block or on a sheet.
    if (this.parent === this._drawing) this.setCache('beside', { content })
    return content ?? super.blockContent()
  }

  // ----- devices -----

  /**
   * Also those that name the line and are missing in its list, since two people may have written it at once, and those
   * on a stretch that this step has taken away.
   */
  getDevices(): Device[] {
    const listed = this.customedProps.connectIds.flatMap((id) => {
      const found = linked(this, id)
      return isDevice(found) ? found : []
    })
    const places = [this.axis, this.formerAxis ?? this.axis].map((axis) => axis.getBbox())
    const beside = besides(this, expandBbox(mergeBboxArray(places), JOINT))
    const naming = beside.filter((one): one is Device & DbEntity => isDevice(one) && isNamed(one.lineIds, this))
    return [...new Set([...listed, ...naming])].filter((one) => !one.isDestroyed())
  }
  setDevices(devices: readonly Device[]): void {
    const connectIds = devices.map(({ selId }) => selId)
    const before = this.customedProps.connectIds
    if (connectIds.length !== before.length || connectIds.some((id) => !before.includes(id)))
      this.write({ connectIds } as Partial<P>)
  }

  /** What is dragged by a grip finds its place at the commit. What stands on other lines as well stays with them. */
  override getPassiveModels(source?: string): DbEntity[] {
    if (source === 'cloneCmd' || source === 'moveVertexCmd') return []
    return this.getDevices().filter((device) => {
      const isOwn = isNamed(device.lineIds, this) && device.parentId === this.parentId
      return isOwn && (device.lineIds.length === 1 || !device.isLikePillar())
    })
  }
}
