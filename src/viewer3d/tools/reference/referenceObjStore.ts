import { Matrix4, type Object3D, type Quaternion, Vector3 } from 'three'
import { tell } from '#common/program/notify.ts'
import type { ReferenceCSData, ReferenceObjData } from '#common/protocol/models.ts'
import type { Point3 } from '#common/protocol/solids.ts'
import { COMPARED, WCS } from '../../model/ids.ts'
import type { ModelObject } from '../../model/meshData.ts'
import type { FileView } from '../../viewer/fileView.ts'
import { constructions } from './constructions.ts'
import { carried, createObject, type ReferenceForm } from './forms.ts'
import { type Kept, KeptObjects } from './keptObjects.ts'
import { AXES, type AxisName, type Direction, type SystemForm, standingOf, worldForm } from './systemForm.ts'
import { SystemObject } from './systemObject.ts'

export interface ReferenceObject extends ReferenceForm, Kept {
  object: ModelObject
}

export interface ReferenceSystem extends SystemForm, Kept {
  object: SystemObject
  /** Results are told in it, and the view turns about it. */
  isCurrent: boolean
}

/** What belongs to a model by itself can neither be renamed nor deleted. */
export const isOfModel = (name: string): boolean => name === WCS || (COMPARED as readonly string[]).includes(name)

/** Stored as `ucsType`. */
const SYSTEM_TYPE = { world: 1, user: 2 } as const

const keyOf = { 1: 'reference_point_', 2: 'reference_Axis_', 3: 'reference_plane_' } as const

const plain = ({ x, y, z }: Point3) => ({ x, y, z })
const vectorOf = ({ x, y, z }: Point3) => new Vector3(x, y, z)

/** Both points are one where none was chosen. */
function readDirection({ p1, p2 }: { p1: Point3; p2: Point3 }): Direction | undefined {
  const direction = { p1: vectorOf(p1), p2: vectorOf(p2) }
  return direction.p1.equals(direction.p2) ? undefined : direction
}

/** The user's points, axes, planes and coordinate systems of the model. */
export class ReferenceObjStore {
  readonly objects: KeptObjects<ReferenceObject, ReferenceObjData>
  readonly systems: KeptObjects<ReferenceSystem, ReferenceCSData>
  /** Where compared models stood when their objects were last placed. */
  private readonly ways: [Matrix4, Matrix4] = [new Matrix4(), new Matrix4()]
  /** That of the world as it was last told; each change makes another one. */
  private world?: SystemObject

  constructor(private readonly view: FileView) {
    const { viewerApi: api, fileInfo } = view.host
    const drawingId = fileInfo.id
    this.objects = new KeptObjects(view.sceneView, {
      get: () => api.getReferenceObjData(drawingId),
      add: (record) => api.addReferenceObjData(record),
      update: (record) => api.updateReferenceObjData(record),
      del: (id) => api.delReferenceObjData(id),
      toRecord: (value) => formatReferenceObj(value, drawingId),
      toValue: (record) => this.readObject(record),
      changed: () => {
        view.events.emit('noticeUpdateReferenceObjDlg')
        view.events.emit('noticeUpdateReferenceObjManageDlg')
      },
    })
    this.systems = new KeptObjects(view.sceneView, {
      get: () => api.getReferenceCSData(drawingId),
      add: (record) => api.addReferenceCSData(record),
      update: (record) => api.updateReferenceCSData(record),
      del: (id) => api.delReferenceCSData(id),
      toRecord: (value) => formatReferenceCS(value, drawingId),
      toValue: (record) => this.readSystem(record),
      place: (object) => view.sceneView.addMark(object),
      changed: () => this.systemsChanged(),
    })
  }

  /** Shows what was kept of this model. */
  async load(): Promise<void> {
    const answers = await Promise.all([this.objects.load(), this.initWCS()])
    if (answers.includes(false)) tell('viewer3d.reference.notLoaded', {}, 'error')
  }

  /** Shows what others have changed. */
  async refresh(): Promise<void> {
    await Promise.all([this.objects.refresh(), this.systems.refresh()])
  }

  /** Shows the coordinate systems. That of the world is always there; the server hears of it once somebody changes it. */
  async initWCS(): Promise<boolean> {
    const isThere = await this.systems.load()
    if (!this.systems.map.has(WCS)) this.systems.show(this.createSystem(WCS, worldForm()))
    this.systemsChanged()
    return isThere
  }

  /**
   * Gives each of two compared models its coordinate system. They are laid on each other by these, so both stand at the
   * origin, as far as the second model isn't moved aside.
   */
  loadCompareWCS(): { baseAxis: SystemObject; compareAxis: SystemObject } {
    const [baseAxis, compareAxis] = COMPARED.map((name, side) => {
      const known = this.systems.map.get(name)
      const value = known ?? { ...this.createSystem(name, worldForm()), isCurrent: side === 0 }
      value.object.quaternion.identity()
      value.object.position.set(0, 0, 0)
      if (!known) this.systems.show(value)
      if (side) {
        value.object.position.copy(this.view.viewerStore.compareOffset.value)
        // Where both are one, two names would cover each other.
        value.object.visible = value.visible && value.object.position.lengthSq() > 0
      }
      return value.object
    })
    this.systemsChanged()
    return { baseAxis, compareAxis }
  }

  /** Of two compared models the one to which a part belongs. */
  modelOf(part = ''): 0 | 1 | undefined {
    const { left, right } = this.view.host.compare?.sides ?? {}
    if (left?.same.includes(part) || left?.diff.includes(part)) return 0
    return right?.same.includes(part) || right?.diff.includes(part) ? 1 : undefined
  }

  /** A part of one of two compared models, which tells where all of it stands. */
  private partOf(side: 0 | 1): string {
    const { left, right } = this.view.host.compare?.sides ?? {}
    const { same = [], diff = [] } = (side ? right : left) ?? {}
    return same[0] ?? diff[0] ?? ''
  }

  /** How one of two compared models was moved from where it was loaded. */
  private wayOf(side: 0 | 1): Matrix4 {
    const part = this.view.sceneView.meshDataMap.get(this.partOf(side))
    return part ? part.place.clone().multiply(part.matrix.clone().invert()) : new Matrix4()
  }

  /** Compared models were moved or turned, and what was built on them goes along. */
  followModels(): void {
    this.loadCompareWCS()
    for (const side of [0, 1] as const) {
      const now = this.wayOf(side)
      const way = now.clone().multiply(this.ways[side].clone().invert())
      this.ways[side] = now
      for (const value of [...this.objects.map.values()])
        if (value.model === side) {
          const { object, ...form } = this.createApplied(value.name, carried(value, way))
          this.objects.replace(value, { ...form, object, visible: value.visible })
        }
    }
  }

  /** Chooses another coordinate system for one of two compared models, by where it stands in the picture. */
  changeCompared(side: 0 | 1, { position, quaternion }: { position: Vector3; quaternion: Quaternion }): void {
    const { viewerStore, events } = this.view
    const system = this.wayOf(side)
      .invert()
      .multiply(new Matrix4().compose(position, quaternion, new Vector3(1, 1, 1)))
    const { matrix1 = new Matrix4(), matrix2 = new Matrix4() } = viewerStore.compareMatrix ?? {}
    viewerStore.compareMatrix = { matrix1, matrix2, curEditIndex: side, [side ? 'matrix2' : 'matrix1']: system }
    events.emit('needRecompare')
  }

  private systemsChanged(): void {
    const { events } = this.view
    const systems = [...this.systems.map.values()]
    const world = this.systems.map.get(WCS)
    // Somebody else may have chosen another one.
    if (world) world.isCurrent = !systems.some((system) => system !== world && system.isCurrent)
    if (world?.object !== this.world) {
      this.world = world?.object
      events.emit('executeAdjustWCS')
    }
    events.emit('noticeUpdateReferenceCSDlg')
    events.emit('noticeUpdateReferenceCSManageDlg')
    events.emit(
      'updateReferenceCSInfo',
      systems.map(({ name, object: { position, quaternion } }) => ({
        name,
        location: plain(position),
        axis: plain(new Vector3(0, 0, 1).applyQuaternion(quaternion)),
        refDirection: plain(new Vector3(1, 0, 0).applyQuaternion(quaternion)),
      })),
    )
  }

  get getReferenceCSMap(): ReadonlyMap<string, ReferenceSystem> {
    return this.systems.map
  }

  get getCurrentCS(): string | undefined {
    return [...this.systems.map.values()].find(({ isCurrent }) => isCurrent)?.name
  }

  /** Where the user's own system stands, if one is in use. */
  get getCurrentCSPos(): Vector3 | undefined {
    const name = this.getCurrentCS
    return name === undefined || isOfModel(name) ? undefined : this.systems.map.get(name)?.object.position.clone()
  }

  /** Makes a system the one in use; the server takes this from all others. */
  use(value: ReferenceSystem): Promise<void> {
    this.useOnly(value)
    return this.systems.save(value)
  }

  private useOnly(value: ReferenceSystem): void {
    for (const other of this.systems.map.values()) other.isCurrent = other === value
  }

  /** Adds a system, or puts it in the place of what was edited. */
  setReferenceCS(value: ReferenceSystem, edited?: ReferenceSystem): Promise<void> {
    if (value.isCurrent) this.useOnly(value)
    return this.systems.set(value, edited)
  }

  createSystem(name: string, form: SystemForm): ReferenceSystem {
    const object = new SystemObject(this.view.sceneView, name)
    const { position, quaternion } = standingOf(form)
    object.position.copy(position)
    object.quaternion.copy(quaternion)
    return { ...form, name, object, visible: true, isCurrent: false }
  }

  private readSystem({ id, name, disabled, applied, ucsData }: ReferenceCSData): ReferenceSystem | undefined {
    const world = name === WCS ? this.systems.map.get(WCS) : undefined
    // Two people may have changed that of the world before either knew of the other.
    if (world && (world.id || this.systems.isOnTheWay(world))) return undefined
    const { originPos, offset, rotate, directional, project, objectCorrdinateVDir } = ucsData
    const [origin, moved, rotation] = [originPos, offset, rotate].map(vectorOf)
    const [first, second] = objectCorrdinateVDir.slice(1).map(readDirection)
    if (![directional, project].every((axis) => AXES.includes(axis as AxisName)) || directional === project)
      throw new Error(`"${name}" has no axes`)
    const axes = { directional: directional as AxisName, project: project as AxisName }
    const form = { originPos: origin, offset: moved, rotation, ...axes, first, second }
    const value = { ...this.createSystem(name, form), visible: disabled, isCurrent: applied, id }
    if (!world) return value
    this.systems.replace(world, value)
    return undefined
  }

  /** What a form looks like once it is applied: it is picked and measured like the model. */
  createApplied(name: string, form: ReferenceForm): ReferenceObject {
    const object = createObject(form, 'apply')
    const key = keyOf[form.referenceType] + name
    object.name = name
    // What is measured here counts while the model stands there.
    if (form.model !== undefined) object.userData.part = this.partOf(form.model)
    const { selectJig } = this.view
    // Where nobody asks for planes, one clicks through them.
    const isPicked = () => !object.isReferencePlane || selectJig.selectType.includes('plane')
    Object.defineProperty(object, 'occId', { get: () => (isPicked() ? key : undefined) })
    return { ...form, name, object, visible: true }
  }

  private readObject({ id, name, disabled, referenceType, referenceData }: ReferenceObjData): ReferenceObject {
    const { passType, offset, rotate, originPoints } = referenceData
    if (!constructions[referenceType]?.[Number(passType)]) throw new Error(`"${name}" is of an unknown kind`)
    const [moved, rotation, ...points] = [offset, rotate, ...originPoints].map(vectorOf)
    const form = { referenceType, passType, offset: moved, rotation, originPoints: points }
    return { ...this.createApplied(name, form), visible: disabled, id }
  }

  /** The object of a key, for whoever lit it up. */
  findObject(key: string): ModelObject | undefined {
    for (const { name, referenceType, object } of this.objects.map.values())
      if (keyOf[referenceType] + name === key) return object
    return undefined
  }

  dispose(): void {
    this.objects.dispose()
    this.systems.dispose()
  }
}

/** Some keep their size on the screen, which is nobody else's business. */
const placeOf = ({ position, quaternion }: Object3D) =>
  new Matrix4().compose(position, quaternion, new Vector3(1, 1, 1)).toArray()

function formatReferenceObj(value: ReferenceObject, drawingId: string): ReferenceObjData {
  const { name, visible, referenceType, passType, offset, rotation, originPoints, object } = value
  return {
    name,
    referenceType,
    drawingId,
    // The name says the opposite, and stored records depend on it.
    disabled: visible,
    referenceData: {
      passType,
      offset: plain(offset),
      rotate: plain(rotation),
      matrix: placeOf(object),
      originPoints: originPoints.map(plain),
    },
  }
}

function formatReferenceCS(value: ReferenceSystem, drawingId: string): ReferenceCSData {
  const { name, visible, isCurrent, originPos, offset, rotation, directional, project, first, second, object } = value
  const origin = { p1: originPos, p2: originPos }
  return {
    name,
    ucsType: name === WCS ? SYSTEM_TYPE.world : SYSTEM_TYPE.user,
    drawingId,
    disabled: visible,
    applied: isCurrent,
    ucsData: {
      passType: 'origin',
      originPos: plain(originPos),
      offset: plain(offset),
      rotate: plain(rotation),
      directional,
      project,
      objectCorrdinateVDir: [origin, first ?? origin, second ?? origin].map(({ p1, p2 }) => ({
        p1: plain(p1),
        p2: plain(p2),
      })),
      matrix: placeOf(object),
    },
  }
}
