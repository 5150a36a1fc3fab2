import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, distance, sub } from '#geometry/base/vec.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { type ConnectionLine, isConnectionLine, linked } from '#plugins/shared/lines/contacts.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { WaterType } from '../../names.ts'
import { followWellLabels } from './wellLabels.ts'
import { amount, symbolField } from '../../../shared/objects/fields.ts'
import { DbSymbolDevice } from '../../../shared/objects/symbolDevice.ts'
import { systemOptions } from '../../settings/translated.ts'
import { freePlace } from './tagPlaces.ts'

/** Where the tag stands: a number counts well radii, above when it is positive and below when it is negative. */
const UNTAGGED = '不标注'
const CENTERED = '0'
/** Of the tag, in millimetres on paper. */
const TAG_HEIGHT = 3.5

export interface WellProps {
  /** On the printed sheet. */
  outputSize: number
  wellDiameter: number
  /** Between wells that were laid out in a row. */
  distance: number
  /** Of its top, in metres. */
  hight: number
  number: string
  location: string
  /** The system whose pipes end in it. */
  pipeType: string
  pipeIds: string[]
  /** Degrees: along which the tag is written. */
  drawingRotate: number
}

const locations = { '1': 'above', '-1': 'below', [CENTERED]: 'center', [UNTAGGED]: 'none' }
const fields: readonly ParamField<WellProps & { symbolId: string }>[] = [
  { field: 'number', message: 'wsd.well.number', kind: 'text', default: '' },
  {
    ...{ field: 'location', message: 'wsd.well.tag', kind: 'select', default: '1' },
    options: Object.entries(locations).map(([value, name]) => ({ value, message: `wsd.well.tag.${name}` })),
  },
  { field: 'pipeType', message: 'standpipe.system', kind: 'select', default: '', options: systemOptions },
  amount('wellDiameter', 'wsd.well.diameter', { default: 1000, min: 100, max: 20_000, unit: 'mm' }),
  amount('hight', 'wsd.well.top', { min: -10_000, max: 10_000, step: 0.1, unit: 'm' }),
  symbolField('wsd', '井'),
]
export { fields as wellRows }

/** A manhole: the pipes of its system end in it. Its number keeps clear of them. */
export class DbLayoutWell extends DbSymbolDevice {
  static override readonly typeName: string = WaterType.LAYOUT_WELL
  static override readonly lineField = 'pipeIds[]'
  static override readonly refs: readonly RefPath[] = lineRefs('pipeIds[]')
  static override readonly defaultProps: object = {
    ...{ outputSize: 10, wellDiameter: 1000, distance: 0, hight: 0, number: '', location: '1' },
    ...{ pipeType: '', pipeIds: [], drawingRotate: 0 },
  }
  readonly fields = fields
  protected override get sizeFields(): readonly string[] {
    return ['wellDiameter']
  }

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followWells, 'notes')
  }
  private get props(): WellProps {
    return this.customedProps
  }

  // ----- its pipes -----

  override get isParting(): boolean {
    return true
  }
  override partsLine(line: ConnectionLine): boolean {
    return line.axis.getNearest(this.position).minDist <= JOINT
  }
  override get reach(): number {
    return Math.max(JOINT, this.symbolWidth / 2)
  }
  /** Pipes run through its middle, or were drawn up to its outline. */
  override standsOn(line: ConnectionLine): boolean {
    const ends = [line.axis.start, line.axis.end]
    return this.partsLine(line) || ends.some((end) => distance(end, this.position) <= this.reach + JOINT)
  }
  /** They are shown up to its outline. */
  override gapOn(): number {
    return this.symbolWidth
  }
  get pipes(): ConnectionLine[] {
    return this.lineIds.map((id) => linked(this, id)).filter(isConnectionLine)
  }

  // ----- its tag -----

  get tag(): DbEntity | undefined {
    return this.childEntities().find(({ typeName }) => typeName === ObjectNameEnum.Annotation)
  }
  /** Site plans are smaller than floor plans, and their wells are read from as far. */
  private get tagHeight(): number {
    return Number(this.tag?.attrs.fontSize) || TAG_HEIGHT * (this._drawing.systemVariable.drawingRatio || 100)
  }
  createTag(format: string, position: Point, textStyleId?: string): DbEntity {
    const tag = this._drawing.createTempEntity<DbEntity>(ObjectNameEnum.Annotation, {
      ...{ parent_id: this.selId, name: '', format, position: copyPoint(position), fontSize: this.tagHeight },
      ...{ color: '7', isVisible: true, fontFamily: 'simSun', direction: this.props.drawingRotate },
      ...{ alignment: 'middle', verticalMode: 2, textStyleId, layerId: this.attrs.layerId },
    })
    this.addChildEntities([tag])
    return tag
  }
  /** Shows the number where the parameters want it. */
  private writeTag(isMoved: boolean): void {
    const { number, location } = this.props
    const isVisible = Boolean(number) && location !== UNTAGGED
    const tag = this.tag ?? (isVisible ? this.createTag(number, this.position) : undefined)
    if (!tag) return
    const { position } = isMoved ? { position: this.tagPlaces[0] } : tag.attrs
    tag.replaceAttrs({ ...tag.attrs, format: number, isVisible, position })
    this.clearCaches()
  }
  /** The wanted place first. */
  private get tagPlaces(): Point[] {
    const { position } = this
    const away = Number(this.props.location) || 0
    const reach = this.tagHeight / 2 + (this.symbolWidth / 2) * Math.abs(away)
    const box = this.tag?.bbox()
    const aside = reach + (box ? (box.maxX - box.minX) / 2 : 0)
    const at = (x: number, y: number) => ({ x: position.x + x, y: position.y + y })
    if (!away) return [position]
    const up = Math.sign(away) * reach
    const corners = [1, -1].flatMap((x) => [at(x * aside, up), at(x * aside, -up)])
    return [at(0, up), at(0, -up), at(aside, 0), at(-aside, 0), ...corners]
  }
  /** Answers whether the number had to give way to a pipe. */
  keepTagClear(): boolean {
    const { tag, pipes } = this
    if (!tag?.display || !pipes.length || !Number(this.props.location)) return false
    const found = freePlace(tag.bbox(), [tag.attrs.position, ...this.tagPlaces], pipes)
    if (!found || found === tag.attrs.position) return false
    tag.replaceAttrs({ ...tag.attrs, position: found })
    this.clearCaches()
    return true
  }

  override editEntityByUIParams(changes: Partial<WellProps>): void {
    super.editEntityByUIParams(changes)
    if ('number' in changes || 'location' in changes) this.writeTag('location' in changes || !this.tag)
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    const { tag, position } = this
    return [tag?.display && this.props.location !== CENTERED ? tag.attrs.position : position, position].map(copyPoint)
  }
  /** The first one belongs to the tag, as long as that stands beside the well. */
  override moveGripPointsAt(index: number, newPos: Point): void {
    const { tag, position } = this
    if (index > 0 || !tag?.display || this.props.location === CENTERED) this.translate(sub(newPos, position))
    else {
      tag.replaceAttrs({ ...tag.attrs, position: copyPoint(newPos) })
      this.clearCaches()
    }
  }
}

const isWell = (object: unknown): object is DbLayoutWell => object instanceof DbLayoutWell

/** A pipe that was drawn or moved may run through the number of a well. */
function followWells(changes: PendingChanges): void {
  const changed = [...changes.createItems.values(), ...changes.updateItems.values()]
  const beside = changed.filter(isConnectionLine).flatMap((pipe) => (pipe.isDestroyed() ? [] : pipe.getDevices()))
  const wells = [...new Set<unknown>([...changed, ...beside])].filter(isWell).filter((well) => !well.isDestroyed())
  for (const well of wells) if (well.keepTagClear()) changes.updateEntity(well)
  followWellLabels([...wells, ...[...changes.destroyItems.values()].filter(isWell)], changes, isWell)
}
