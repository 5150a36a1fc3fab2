import { Box3, Color, type Group, type Matrix4, type Object3D, type Plane, Quaternion, type Vector3 } from 'three'
import { EventManager } from '#common/events.ts'
import { beginOf } from '#common/lists.ts'
import type { MeasureData } from '#common/protocol/models.ts'
import type { ColorIndex, EdgeLine, FaceMesh, MeshData, ModelObject, StructureMeshData } from '../model/meshData.ts'
import { BasicSceneView } from './basicSceneView.ts'
import { BatchedLine } from './batches/batchedMesh.ts'
import { FileParts } from './batches/fileParts.ts'
import { PartBatches } from './batches/partBatches.ts'
import type { PartDisplay } from './batches/partDisplay.ts'
import type { Surface } from './host.ts'
import { materialsOf } from './materials.ts'
import { ClosedCuts } from './passes/closedCuts.ts'
import { HiddenLines } from './passes/hiddenLines.ts'
import { BoxTree } from './picking/boxTree.ts'
import type { Pickable } from './picking/pickable.ts'
import { createMeshByColorIndex } from './picking/singleMesh.ts'

/**
 * The model and its parts. Every operation on a part takes the part's key and does nothing for one that isn't there.
 * What a part looks like and where it stands is kept in its record, so it outlives whatever draws it.
 */
export class SceneView extends BasicSceneView {
  structureMeshData?: StructureMeshData
  /** Measures by face, edge or solid; those of placed parts under "part-record". */
  measureDataMap = new Map<string, MeasureData>()
  /** What cuts the model open; marks and picks are cut by the same planes. */
  clippingPlanes: Plane[] = []
  readonly hiddenLines = new HiddenLines()
  /** Fills what the first of these planes cuts through. */
  readonly closedCuts = new ClosedCuts()
  /** Parts that were shown or hidden. */
  readonly onVisibilityChanged = new EventManager<[parts: readonly MeshData[]]>()
  /** A part that stands elsewhere now. */
  readonly onPlaceChanged = new EventManager<[part: MeshData]>()
  /** Answers for meshes that a tool shows beside the model, such as the faces of a cut. */
  readonly meshFinders = new Set<(id: string) => ModelObject | undefined>()
  /** The handle that moves and turns something, while there is one. */
  movePartMesh?: Object3D
  /** How the model's world is turned: "front" and "top" are where its own axes say. */
  readonly worldTurn = new Quaternion()
  private display?: PartDisplay
  private boxIsOld = false
  /** Faces and edges by their keys, gathered when somebody asks for one. */
  private records?: Map<string, ColorIndex>
  /** Parts by the numbers that they have in a picture, the lowest first. */
  private numbered?: MeshData[]
  private tree?: BoxTree

  constructor(surface: Surface) {
    super(surface)
    this.onFrame.addEventListener(() => {
      if (!this.boxIsOld) return
      this.updateBoundingBox()
      // What was moved towards the viewer is still seen.
      this.updateCameraBox()
    })
  }

  get meshDataMap(): ReadonlyMap<string, MeshData> {
    return this.structureMeshData?.meshDataMap ?? new Map()
  }

  get topoMeshes(): Map<string, ModelObject> {
    return this.structureMeshData?.topoMeshes ?? new Map()
  }

  get measureDataLoaded(): boolean {
    return this.measureDataMap.size > 0
  }

  /** Shows a model: the parts of `structureMeshData` in batches, or the objects of a file. */
  override async addModel(group: Group): Promise<void> {
    this.display?.dispose()
    if (this.isNeedBatch) this.display = new PartBatches(this.meshDataMap.values())
    else {
      const file = new FileParts(group)
      this.structureMeshData = { meshDataMap: file.parts, topoMeshes: new Map(), group }
      this.display = file
      // The parts know their places in the world.
      group.position.set(0, 0, 0)
      group.rotation.set(0, 0, 0)
      group.scale.setScalar(1)
    }
    this.partsChanged()
    group.clear()
    group.add(...this.display.objects)
    await super.addModel(group)
  }

  /** Other parts are there than before. */
  private partsChanged(): void {
    this.records = this.numbered = this.tree = undefined
  }

  override updateBoundingBox(): void {
    this.boxIsOld = false
    this.box.makeEmpty()
    for (const part of this.meshDataMap.values()) this.box.union(part.box)
    if (this.group) this.box.applyMatrix4(this.group.matrixWorld)
  }

  override get partBoxes(): readonly Box3[] {
    return [...this.meshDataMap.keys()].map((id) => this.boxOf(id))
  }

  override get shownBoxes(): readonly Box3[] {
    const shown = [...this.meshDataMap.values()].filter(({ visible }) => visible)
    return shown.length ? shown.map(({ id }) => this.boxOf(id)) : this.partBoxes
  }

  /** The box of a part as it stands now. */
  boxOf(id: string): Box3 {
    const box = this.meshDataMap.get(id)?.box.clone() ?? new Box3()
    return this.group && !box.isEmpty() ? box.applyMatrix4(this.group.matrixWorld) : box
  }

  /** Shows parts that have got their triangles only now. */
  addParts(parts: readonly MeshData[]): void {
    for (const part of parts) {
      this.structureMeshData?.meshDataMap.set(part.id, part)
      this.display?.add?.(part)
    }
    this.partsChanged()
    this.boxIsOld = true
    this.isRender = true
  }

  /** Fits the view to what is there now. */
  showAll(): void {
    this.updateBoundingBox()
    this.fixedBox.copy(this.box)
    this.updateLight(this.box)
    this.adapt(this.box, this.partBoxes)
    this.isRender = true
  }

  private change(id: string, change: (part: MeshData) => void): void {
    const part = this.meshDataMap.get(id)
    if (!part) return
    change(part)
    this.isRender = true
  }

  setBatchedMeshVisible(id: string, visible: boolean): void {
    this.change(id, (part) => {
      if (part.visible === visible) return
      part.visible = visible
      this.show(part)
      this.onVisibilityChanged.dispatch([part])
    })
  }

  /** Without a colour the part gets its own back. */
  setBatchedMeshColor(id: string, color?: string | Color | null): void {
    this.change(id, (part) => {
      part.color = color ? new Color(color) : undefined
      this.show(part)
    })
  }

  /** Lights up a whole part, over the finished picture; without a colour it goes out. */
  lightPart(id: string, color?: string | null): void {
    const part = this.meshDataMap.get(id)
    if (!part || !color) {
      this.putOut(id)
      return
    }
    this.lit.light(id, part.mergedMeshes.length ? part.mergedMeshes : part.mergedEdges, color)
    this.lit.setVisible(id, part.visible)
    this.isRenderMarks = true
  }

  /** Faces and edges of the model are cut like the model, and what tools show as they say. */
  protected override planesOf(model: ModelObject): Plane[] | null {
    const isOfModel = model.occId === undefined || this.topoMeshes.get(model.occId) === model
    return isOfModel && model.solidId !== undefined ? this.clippingPlanes : super.planesOf(model)
  }

  setBatchedMeshAlpha(id: string, alpha = 1): void {
    this.change(id, (part) => {
      part.alpha = alpha
      this.show(part)
    })
  }

  getBatchedMeshAlpha(id: string): number {
    return this.meshDataMap.get(id)?.alpha ?? 1
  }

  setBatchedLineAlpha(id: string, alpha = 1): void {
    this.change(id, (part) => {
      part.lineAlpha = alpha
      this.show(part)
    })
  }

  /** Moves a part's own origin to this point. */
  setBatchedObjectPosition(id: string, { x, y, z }: Vector3): void {
    this.move(id, (part) => {
      const { elements } = part.placed ?? part.matrix
      part.offset.set(x - elements[12], y - elements[13], z - elements[14])
    })
  }

  /** Moves a part on from where it stands. */
  setBatchedObjectOffset(id: string, offset: Vector3): void {
    this.move(id, (part) => part.offset.add(offset))
  }

  /** Moves a part this far from where it was loaded or placed; nothing puts it back there. */
  setOffsetFromLoaded(id: string, offset?: Vector3): void {
    this.move(id, (part) => (offset ? part.offset.copy(offset) : part.offset.set(0, 0, 0)))
  }

  /** Puts a part at another place than the one where it was loaded; without one it goes back there. */
  setBatchedObjectMatrix(id: string, matrix?: Matrix4): void {
    this.move(id, (part) => {
      part.placed = matrix?.clone()
      part.offset.set(0, 0, 0)
    })
  }

  private move(id: string, change: (part: MeshData) => void): void {
    this.change(id, (part) => {
      change(part)
      part.updatePlace()
      this.display?.place(part)
      this.tree = undefined
      this.boxIsOld = true
      this.onPlaceChanged.dispatch(part)
    })
  }

  /** Whether the edges of the parts are drawn. */
  setEdgesVisible(visible: boolean): void {
    const made = visible && this.display?.makeEdges?.()
    if (made) this.group?.add(made)
    // Lines of a file are no edges.
    for (const object of this.group?.children ?? []) if (object instanceof BatchedLine) object.visible = visible
    this.isRender = true
  }

  /** Cuts the model open: what lies behind a plane isn't drawn. The planes may move; then ask for a new picture. */
  cutOpen(planes: readonly Plane[]): void {
    this.clippingPlanes = [...planes]
    this.hiddenLines.setProfile(planes)
    this.isRender = true
  }

  /** Lets what draws a part follow its record. */
  private show(part: MeshData): void {
    this.display?.paint(part)
    this.display?.show(part)
    this.lit.setVisible(part.id, part.visible)
  }

  /** A face or edge on its own, by its key: of the model, or of what a tool shows. */
  findMesh(id: string): ModelObject | undefined {
    const known = this.topoMeshes.get(id)
    if (known) return known
    for (const find of this.meshFinders) {
      const found = find(id)
      if (found) return found
    }
    const record = this.findRecord(id)
    return record && this.getMeshByColorIndex(record)
  }

  findRecord(id: string): ColorIndex | undefined {
    this.records ??= new Map(
      [...this.meshDataMap.values()].flatMap((part) =>
        [...part.faceColorIndex.flat(), ...part.edgeColorIndex].map((record) => [record.id, record] as const),
      ),
    )
    return this.records.get(id)
  }

  /** The face or edge that has this number in a picture, or the part when it has neither. */
  findByNumber(number: number): Pickable | undefined {
    this.numbered ??= [...this.meshDataMap.values()].sort((a, b) => a.pickNumber - b.pickNumber)
    const { numbered } = this
    const part = numbered[beginOf(0, numbered.length, (i) => numbered[i].pickNumber > number) - 1]
    if (!number || !part) return undefined
    let at = number - part.pickNumber
    for (const faces of part.faceColorIndex) {
      if (at < faces.length) return { part, record: faces[at] }
      at -= faces.length
    }
    return { part, record: part.edgeColorIndex[at] }
  }

  /** The boxes of the parts as they stand now, for rays. */
  get partTree(): BoxTree {
    this.tree ??= new BoxTree([...this.meshDataMap.values()].map(({ id, box }) => [id, box] as const))
    return this.tree
  }

  /** Shows or hides one face, and nothing else. */
  setSingleMeshVisible(id: string, visible: boolean): void {
    const record = this.findRecord(id)
    if (!record || record.isEdge) return
    this.change(record.parentId, (part) => {
      if (part.hiddenFaces.has(id) !== visible) return
      if (visible) part.hiddenFaces.delete(id)
      else part.hiddenFaces.add(id)
      this.display?.add?.(part)
    })
  }

  /** The single objects of some edges of a part, by their keys. */
  getMeshOutline(solidId: string, edgeIds: readonly string[]): Map<string, EdgeLine> {
    const wanted = new Set(edgeIds)
    const edges = this.meshDataMap.get(solidId)?.edgeColorIndex.filter(({ id }) => wanted.has(id)) ?? []
    return new Map(edges.map((record) => [record.id, this.getMeshByColorIndex(record) as EdgeLine]))
  }

  /** Cuts out every face and edge. For a large model that is a lot. */
  createAllSingleMesh(): ModelObject[] {
    const all = [...this.meshDataMap.values()].flatMap((part) => [
      ...part.edgeColorIndex,
      ...part.faceColorIndex.flat(),
    ])
    return all.flatMap((record) => this.getMeshByColorIndex(record) ?? [])
  }

  /** Takes a structure out of the model, such as one side of a comparison. */
  clearStructure({ meshDataMap, group, groupArr = [] }: StructureMeshData): void {
    for (const part of meshDataMap.values()) {
      this.clearSingleMesh(part)
      for (const { id } of [...part.edgeColorIndex, ...part.faceColorIndex.flat()]) this.measureDataMap.delete(id)
      if (this.meshDataMap.get(part.id) !== part) continue
      this.display?.remove?.(part)
      this.structureMeshData?.meshDataMap.delete(part.id)
    }
    for (const own of [group, ...groupArr]) own.removeFromParent()
    this.partsChanged()
    this.boxIsOld = this.isRender = true
  }

  /** Looks from where another view looks. */
  synchronousCamera(other: BasicSceneView): void {
    this.camera.copy(other.camera)
    this.controls.target.copy(other.controls.target)
    this.isRender = true
  }

  /** Cuts a face or edge out of its part, and keeps it. It moves with the part. */
  getMeshByColorIndex(record: ColorIndex, parts = this.meshDataMap): FaceMesh | EdgeLine | undefined {
    const known = this.topoMeshes.get(record.id)
    if (known) return known as FaceMesh | EdgeLine
    const mesh = createMeshByColorIndex(parts.get(record.parentId), record, this.measureDataMap.get(record.id))
    if (mesh) this.topoMeshes.set(record.id, mesh)
    return mesh
  }

  /** Forgets the single faces and edges of a part, or of all. */
  clearSingleMesh(only?: MeshData): void {
    for (const part of only ? [only] : this.meshDataMap.values()) {
      for (const mesh of [...part.faces, ...part.edges]) {
        this.removeHighLight(mesh)
        mesh.geometry.dispose()
        this.topoMeshes.delete(mesh.occId ?? '')
      }
      part.faces.length = part.edges.length = 0
    }
  }

  protected override drawModel(renderer: NonNullable<this['renderer']>): void {
    const planes = this.clippingPlanes.length ? this.clippingPlanes : null
    // Parts that came later are cut as well.
    this.group?.traverse((object) => {
      for (const material of materialsOf(object)) material.clippingPlanes = planes
    })
    if (this.hiddenLines.isOn) this.hiddenLines.draw(renderer, this)
    else super.drawModel(renderer)
    if (planes) this.closedCuts.draw(renderer, this)
  }

  override restoreModel(): void {
    for (const part of this.meshDataMap.values()) this.show(part)
    this.isRender = true
  }

  override disposeScene(): void {
    this.display?.dispose()
    this.display = undefined
    this.closedCuts.dispose()
    super.disposeScene()
    this.structureMeshData = undefined
    this.measureDataMap.clear()
  }
}
