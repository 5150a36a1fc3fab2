import type { Plane } from 'three'
import { Disposers } from '#common/disposers.ts'
import { tell, UserError } from '#common/program/notify.ts'
import type { StructureNode } from '#common/protocol/models.ts'
import { ownTouches } from '#common/page/touches.ts'
import { JIGID } from '../model/ids.ts'
import type { StructureMeshData } from '../model/meshData.ts'
import { CommandManager } from './commandManager.ts'
import { ViewerEventBus } from './events.ts'
import type { ToolFeature, ToolStores } from './feature.ts'
import type { BaseJig, JigClass } from './frame/baseJig.ts'
import { JigDlgManager } from './frame/jigDlgManager.ts'
import { JigManager } from './frame/jigManager.ts'
import type { DownloadProgress, ModelContent, Surface, ViewerHost } from './host.ts'
import { type GradeRow, gradeInput } from './grading.ts'
import { loadMeasureData, loadSplitFiles } from './loading/archives.ts'
import { type DownloadState, getDownloadState } from './loading/downloadState.ts'
import { loadData, PickNumbers } from './loading/loadData.ts'
import { Observable } from './observable.ts'
import { SelectModelHelper } from './picking/selectModelHelper.ts'
import { SceneView } from './sceneView.ts'
import { StructureStore } from './structureStore.ts'
import { HandleBall } from './viewCube/handleBall.ts'
import { LODTilesRender } from './tiles/lodTilesRender.ts'
import { isAsm, ViewerStore } from './viewerStore.ts'
import { VisibleHelper } from './visibleHelper.ts'

const SAMPLE_TIME = 500

/** How far a finger may slide and still tap. */
const TAP_PIXELS = 10

/** What the viewer asks of the section tool. */
export interface SectionJig extends BaseJig {
  /** Changes when the plane moves. */
  id: number
  profileMeshData?: StructureMeshData
  clearProfileData(): void
  getClipPlane(): Plane
  loadProfile(structure: StructureNode, hasGaps?: boolean): void
}

export interface FileView extends ToolStores {}

/**
 * One viewer with everything that belongs to it:
 *
 *     const view = new FileView(host, surface, features)
 *     await view.init()
 *
 * Without a canvas everything works but pictures.
 */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the constructor makes the stores that tools declare
export class FileView {
  readonly events = new ViewerEventBus()
  readonly sceneView: SceneView
  readonly selectJig: SelectModelHelper
  readonly viewerStore: ViewerStore
  readonly structureStore = new StructureStore()
  readonly JigManager: JigManager
  readonly JigDlgManager: JigDlgManager
  readonly isCompare: boolean
  /** Shown while a model comes in. */
  readonly downloadState = new Observable<DownloadState>({ speed: '', minute: 0, second: 0 })
  /** Deals the numbers of faces and edges, whatever structure they come from. */
  readonly pickNumbers = new PickNumbers()
  /** How many frames there were in the last second, for whoever wants to see it. Then each one is drawn. */
  readonly frameRate = new Observable<number | undefined>(undefined)
  fullLoad = false
  /** Of a teacher's page. */
  gradingTables: readonly (readonly GradeRow[])[] = []
  private readonly disposers = new Disposers()
  private previousSample: DownloadProgress = { total: 0, loaded: 0, timeStamp: 0 }
  private readonly viewCube?: HandleBall
  private tiles?: LODTilesRender
  private isEnded = false
  private isMeasuring = false
  private frames = { count: 0, since: performance.now() }
  /** The last move of the pointer that nobody has looked at yet. */
  private pointer?: PointerEvent

  constructor(
    readonly host: ViewerHost,
    surface: Surface,
    features: readonly ToolFeature[] = [],
  ) {
    this.isCompare = Boolean(host.compare)
    this.sceneView = new SceneView(surface)
    if (this.sceneView.failure) tell('viewer3d.noWebGL', {}, 'error')
    const commands = new CommandManager()
    const visible = new VisibleHelper(this.sceneView, this.events, commands)
    this.viewerStore = new ViewerStore(host, { commands, visible, countFaces: () => this.countFaces() })
    this.selectJig = new SelectModelHelper(this.sceneView, this.events, this.structureStore)
    const classes = features.flatMap(({ tools = {} }) => Object.entries(tools) as [string, JigClass][])
    this.JigManager = new JigManager(this, new Map(classes))
    this.JigDlgManager = new JigDlgManager(this.JigManager)
    for (const { stores = {} } of features)
      for (const [name, make] of Object.entries(stores) as [string, (view: FileView) => unknown][])
        Object.assign(this, { [name]: make(this) })
    this.disposers.add(this.events.on('loadMeasureData', () => void this.loadMeasurementData()))
    this.disposers.add(this.events.on('loadProfileData', () => void this.loadProfile()))
    for (const { mount } of features) {
      const end = mount?.(this)
      if (end) this.disposers.add(end)
    }
    this.bindPointer()
    if (surface.viewCube && this.sceneView.renderer) this.viewCube = new HandleBall(this.sceneView, surface.viewCube)
    if (surface.canvas) this.animate()
  }

  private countFaces(): number {
    let count = 0
    for (const part of this.sceneView.meshDataMap.values())
      for (const faces of part.faceColorIndex) count += faces.length
    return count
  }

  /** Loads the model. Whatever happens, the viewer works afterwards, and the user knows. */
  async init(getContent = () => this.host.getContent()): Promise<void> {
    const { viewerStore } = this
    viewerStore.setModelInfoApi(getContent)
    viewerStore.loading = true
    const timer = setInterval(() => this.sampleDownload(), SAMPLE_TIME)
    try {
      const content = await getContent()
      if (this.isEnded) return
      if (!content) throw new UserError('viewer3d.empty')
      await this.show(content)
      this.fullLoad = true
    } catch (error) {
      this.report(error)
    } finally {
      clearInterval(timer)
      viewerStore.loading = false
      this.sceneView.isRender = true
    }
  }

  /** A file as it is, or content in the system's own form; the first that is there. */
  private async show(content: ModelContent): Promise<void> {
    const { sceneView } = this
    if (content.objData) await sceneView.loadOBJ(content.objData)
    else if (content.stlData) await sceneView.loadSTL(content.stlData)
    else if (content.glbData) await sceneView.loadGlb(content.glbData)
    else if (content.structure && this.host.fileInfo.lodUrl) await this.lodInit(content.structure)
    else if (content.structure) {
      if (content.origin) sceneView.origin.copy(content.origin)
      this.viewerStore.setIsAsmFile(isAsm(this.host.fileInfo))
      this.structureStore.setTreeStructure([content.structure])
      this.takeMeasures(content)
      const { splitFiles, zip, levelData } = content
      await this.initModel(
        loadData(content.structure, {
          ...{ splitFiles, zip, levelData },
          measureDataDict: sceneView.measureDataMap,
          numbers: this.pickNumbers,
        }),
        content.structure.version,
      )
      return
    } else throw new UserError('viewer3d.empty')
    this.events.emit('afterInitModel')
  }

  /** A model in tiles: its structure is there at once, and what one sees of it comes as finely as one looks. */
  private async lodInit(structure: StructureNode): Promise<void> {
    const { host, sceneView } = this
    const { getTile, setFileProgress } = { ...host.viewerApi, ...host }
    if (!getTile) throw new UserError('viewer3d.empty')
    this.viewerStore.setIsAsmFile(isAsm(host.fileInfo))
    this.structureStore.setTreeStructure([structure])
    const meshData = loadData(structure, { numbers: this.pickNumbers })
    sceneView.isNeedBatch = true
    sceneView.structureMeshData = meshData
    await sceneView.addModel(meshData.group)
    this.tiles = new LODTilesRender(sceneView, {
      getTile,
      setFileProgress,
      numbers: this.pickNumbers,
      onError: (error) => {
        console.error(error)
        tell('viewer3d.coarse', {}, 'warning')
      },
    })
    await this.tiles.load()
    if (!this.isEnded) sceneView.showAll()
  }

  private takeMeasures({ faces = [], edges = [], solids = [], measureData = {} }: ModelContent): void {
    const { measureDataMap } = this.sceneView
    for (const record of [...faces, ...edges, ...solids]) {
      const key = record.occId ?? record.solidId
      if (key !== undefined) measureDataMap.set(key, record)
    }
    for (const [key, record] of Object.entries(measureData)) measureDataMap.set(key, record)
  }

  /** Puts the meshes of a structure into the scene, and opens what the host wants to see first. */
  async initModel(meshData: StructureMeshData, _version?: StructureNode['version']): Promise<void> {
    this.sceneView.isNeedBatch = true
    this.sceneView.structureMeshData = meshData
    await this.sceneView.addModel(meshData.group)
    if (meshData.splitFiles && meshData.zip?.length) await this.loadSplitFiles(meshData)
    this.events.emit('afterInitModel')
    const { configs, isMobile } = this.host
    if (configs?.showProjection) this.JigManager.createJig(JIGID.PROJECTION)
    if (configs?.showTree && !isMobile) this.JigDlgManager.openDlg(JIGID.STRUCTURETREE)
  }

  /** What stands in the archives of a large model. */
  private get archives() {
    const { viewerApi, setFileProgress } = this.host
    return { getBin: (name: string) => viewerApi.getBin(name), setFileProgress }
  }

  private async loadSplitFiles(structure: StructureMeshData): Promise<void> {
    await loadSplitFiles(structure, {
      ...this.archives,
      numbers: this.pickNumbers,
      onParts: (parts) => this.sceneView.addParts(parts),
    })
    this.sceneView.showAll()
  }

  /** Makes sure that there are measures. */
  async loadMeasurementData(): Promise<void> {
    const { host, sceneView, viewerStore } = this
    const { structureMeshData } = sceneView
    if (sceneView.measureDataLoaded || this.isMeasuring) return
    const isApart = Boolean(host.fileInfo.measurementUrl && host.getMeasurementData)
    if (!isApart && !structureMeshData?.zip?.length) return
    this.isMeasuring = viewerStore.loading = true
    try {
      sceneView.measureDataMap = isApart
        ? new Map(Object.entries((await host.getMeasurementData?.()) ?? {}))
        : await loadMeasureData(structureMeshData as StructureMeshData, this.archives)
      if (this.tiles) this.tiles.isExact = sceneView.isRender = true
      sceneView.clearSingleMesh()
      this.selectJig.restoreClick()
      this.events.emit('noticeMeasureData')
    } catch (error) {
      this.report(error)
    } finally {
      this.isMeasuring = viewerStore.loading = false
    }
  }

  /** Fetches the exact section of every file for the section tool, and drops what is late. */
  async loadProfile(): Promise<void> {
    const { host, viewerStore } = this
    const jig = this.JigManager.getJig(JIGID.PROFILE) as SectionJig | undefined
    if (!jig?.getAttr().profileControl || !host.getProfile) return
    const { id } = jig
    viewerStore.loading = true
    viewerStore.setMouseTip('message.mouseTipOfProfile')
    try {
      jig.profileMeshData = undefined
      jig.clearProfileData()
      for (const file of host.fileIds ?? []) {
        const result = await host.getProfile(file, jig.getClipPlane())
        if (jig.id === id && result?.structure) jig.loadProfile(result.structure, result.hasGaps)
      }
    } catch (error) {
      this.report(error)
    } finally {
      viewerStore.loading = false
      viewerStore.setMouseTip()
    }
  }

  /** After the points of a row were edited. */
  gradeInput(row: GradeRow, tableIndex: number): void {
    gradeInput(row, this.gradingTables[tableIndex] ?? [])
  }

  report(error: unknown): void {
    console.error(error)
    if (error instanceof UserError) tell(error.messageId, error.values, 'error')
    else tell('viewer3d.notLoaded', {}, 'error')
  }

  private sampleDownload(): void {
    const sample = this.host.downloadProgress
    if (!sample) return
    this.downloadState.value = getDownloadState(sample, this.previousSample)
    if (sample.timeStamp > this.previousSample.timeStamp) this.previousSample = { ...sample }
  }

  private animate(): void {
    const draw = () => {
      frame = requestAnimationFrame(draw)
      this.drawFrame()
    }
    let frame = requestAnimationFrame(draw)
    this.disposers.add('animate', () => cancelAnimationFrame(frame))
  }

  /** One turn of the loop: draws only when somebody asked for it. */
  drawFrame(): void {
    const { sceneView, viewerStore } = this
    sceneView.resetSize()
    if (viewerStore.loading) return
    sceneView.controls.update()
    this.viewCube?.update()
    this.movePointer()
    if (this.frameRate.value !== undefined) this.countFrame()
    if (sceneView.isRender || sceneView.isRenderMarks) sceneView.render()
  }

  private countFrame(): void {
    this.sceneView.isRender = true
    const now = performance.now()
    const { since } = this.frames
    this.frames.count++
    if (now - since < 1000) return
    this.frameRate.value = Math.round((1000 * this.frames.count) / (now - since))
    this.frames = { count: 0, since: now }
  }

  /** Once for each frame, however often the pointer moved. */
  private movePointer(): void {
    const event = this.pointer
    this.pointer = undefined
    if (!event) return
    const tool = this.JigManager.current
    this.selectJig.viewOnly = !tool
    if (!event.buttons) this.selectJig.onMouseMove(event)
    tool?._onMouseMove(event)
  }

  /** What is pressed is what lies there now, not what the last frame found. */
  private pressPointer(event: PointerEvent): void {
    const tool = this.JigManager.current
    this.pointer = undefined
    if (this.viewerStore.loading) return
    this.selectJig.viewOnly = !tool
    if (event.button === 0) this.selectJig.onMouseMove(event)
    this.selectJig.onMouseDown(event)
    tool?._onMouseDown(event)
  }

  /** The pointer speaks to the selection first, and then to the tool in use. */
  private bindPointer(): void {
    const { canvas } = this.sceneView
    if (!canvas) return
    this.disposers.add(ownTouches(canvas))
    const listen = (
      name: 'pointerdown' | 'pointermove' | 'pointerup' | 'pointerleave',
      listener: (event: PointerEvent) => void,
      capture = false,
    ) => {
      canvas.addEventListener(name, listener, capture)
      this.disposers.add(() => canvas.removeEventListener(name, listener, capture))
    }
    /** A finger turns the model, unless it is lifted where it was put down. */
    let tap: PointerEvent | undefined
    /** The finger that came down on the handle of a tool works as the mouse. */
    let holding: number | undefined
    const grasp = (event: PointerEvent) => {
      if (event.pointerType !== 'touch' || !event.isPrimary) return
      const isOnHandle = this.selectJig.getMovePartIntersect(this.selectJig.getMousePos(event))
      holding = isOnHandle && event.pointerId
      if (isOnHandle) this.pressPointer(event)
    }
    // Before the camera takes the finger for its own.
    listen('pointerdown', grasp, true)
    listen('pointermove', (event) => {
      if (event.pointerType !== 'touch' || event.pointerId === holding) this.pointer = event
      else if (tap && Math.hypot(event.clientX - tap.clientX, event.clientY - tap.clientY) > TAP_PIXELS) tap = undefined
    })
    listen('pointerdown', (event) => {
      if (event.pointerType !== 'touch') this.pressPointer(event)
      else tap = event.isPrimary && holding === undefined ? event : undefined
    })
    listen('pointerup', (event) => {
      if (event.pointerId === holding) holding = undefined
      else if (event.pointerType === 'touch') {
        if (!tap) return
        this.pressPointer(tap)
        tap = undefined
      }
      this.JigManager.current?._onMouseUp(event)
    })
    listen('pointerleave', () => {
      this.pointer = undefined
      this.selectJig.removeHover()
    })
  }

  /** Ends the viewer and gives back what it holds. */
  removeListener(): void {
    this.isEnded = true
    this.tiles?.dispose()
    this.JigManager.dispose()
    this.disposers.clear()
    this.selectJig.dispose()
    this.viewCube?.dispose()
    this.sceneView.disposeScene()
  }
}
