/*
 * Asks the host for flat drawings of the chosen parts and sets them on the sides of a cube around
 * those parts. Opening the tool, picking a part and, after a pause, moving or hiding parts lead to
 * loadViews, which reuses the stored answer if it is for the same parts and hands it to
 * buildViews. A change of viewType goes to showChosenViews alone and asks for nothing. The
 * openProj flag governs all this: while it is false nothing is loaded, and hideOthers only gives
 * back what it hid, so closing sets the flag first and then runs clearView.
 */
import { Box3, Group, Matrix4, Vector3 } from 'three'
import { Disposers } from '#common/disposers.ts'
import { SOLID_TYPE } from '../../model/kinds.ts'
import type { CameraStep } from '../../viewer/basicSceneView.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import type { ProjectedView } from '../../viewer/host.ts'
import { drawnView, facing } from './drawnView.ts'
import { ProjObjTypeEnum, ProjViewTypeEnum, placements, type ShownView, shownViews } from './views.ts'

export interface ProjectionAttr {
  openProj: boolean
  projObjType: ProjObjTypeEnum
  hideOtherSolid: boolean
  viewType: ProjViewTypeEnum
  /** The drawings are being made. */
  isWaiting: boolean
}

/** Of the largest extent of what is drawn. */
const PLATE = 1.35

/** Milliseconds without a change. */
const REST = 300

/** Sees the two walls and the floor on which the drawings stand. */
const DIRECTION = new Vector3(-1, -1, 1).normalize()
/**
 * At a right angle to DIRECTION: -1 * 1 + -1 * 1 + 1 * 2 = 0.
 */
const UP = new Vector3(1, 1, 2).normalize()

/**
 * Object.entries gives its keys the type string; the cast restores ShownView, and with it the type
 * of each wall.
 */
const views = Object.entries(shownViews) as [ShownView, (typeof shownViews)[ShownView]][]

/** Drawings of the model or of one part, standing round it like walls and a floor. */
export class ProjectionJig extends BaseJig {
  override dlgAttr: ProjectionAttr = {
    openProj: false,
    projObjType: ProjObjTypeEnum.ALL_PROJ_OBJ,
    hideOtherSolid: false,
    viewType: ProjViewTypeEnum.THREE_VIEWS,
    isWaiting: false,
  }
  /** The part that was picked. */
  selected?: string
  private readonly viewContainer = new Group()
  /** Drawings of the last parts that were asked for, as long as these stand where they stood. */
  private proViewData?: { parts: string; views: readonly ProjectedView[] }
  /** Parts that this tool has hidden. */
  private hidden: string[] = []
  /**
   * Number of the latest loadViews call. A call that finds another number here after its await has
   * been overtaken and must not draw.
   */
  private request = 0
  /** From where the user looked at the model alone. */
  private before?: CameraStep
  private readonly disposers = new Disposers()
  private timer?: ReturnType<typeof setTimeout>

  override init(): void {
    const { onPlaceChanged, onVisibilityChanged } = this.sceneView
    this.disposers
      .add(
        onPlaceChanged.addEventListener(() => {
          this.proViewData = undefined
          this.drawAnew()
        }),
      )
      .add(
        onVisibilityChanged.addEventListener(() => {
          // With a part selected the drawings show that part alone, so hiding or showing others
          // doesn't change them.
          if (!this.selected) this.drawAnew()
        }),
      )
    void this.open()
  }

  /** Once the model has come to rest. */
  private drawAnew(): void {
    // Each change starts the wait again: changes at 0, 100 and 200 ms lead to one loading, at 500
    // ms.
    clearTimeout(this.timer)
    if (this.dlgAttr.openProj) this.timer = setTimeout(() => void this.loadViews(), REST)
  }

  override takePointer(): void {
    this.choosePicks()
  }

  override prepare(): void {
    if (!this.dlgAttr.openProj) void this.open()
  }

  private async open(): Promise<void> {
    this.dlgAttr.openProj = true
    const { sceneView } = this
    const { position, up, zoom } = sceneView.camera
    // Kept from the first opening until clearView, so opening again in between doesn't overwrite
    // it with the tool's own camera. The clones matter, since moveTo is about to change the
    // camera.
    this.before ??= { pos: position.clone(), up: up.clone(), tg: sceneView.controls.target.clone(), zoom }
    const seen = this.plateBox()
    sceneView.surroundings.copy(seen)
    sceneView.moveTo({ pos: sceneView.controls.target.clone().add(DIRECTION), up: UP })
    sceneView.fit(seen)
    await this.loadViews()
  }

  override updateAttr(attr: Partial<ProjectionAttr>): void {
    // A copy, so that the comparisons below hold even if the base class changes dlgAttr in place.
    const before = { ...this.dlgAttr }
    super.updateAttr(attr)
    const { openProj, projObjType, viewType } = this.dlgAttr
    if (openProj !== before.openProj) {
      if (openProj) void this.open()
      else this.clearView()
    }
    // A new projObjType sets hideOtherSolid itself, over whatever attr brings, and reaches
    // hideOthers through changeParts; hence the else.
    if (projObjType !== before.projObjType) this.changeProjObjType(projObjType)
    else if (attr.hideOtherSolid !== undefined) this.hideOthers()
    if (viewType !== before.viewType) this.showChosenViews()
  }

  private choosePicks(): void {
    const isOne = this.dlgAttr.projObjType === ProjObjTypeEnum.SEL_PROJ_OBJ
    this.selectJig.selectType = isOne ? [SOLID_TYPE] : []
    this.view.viewerStore.setMouseTip(isOne && !this.selected ? 'projection.mouseTip.selSolid' : undefined)
  }

  private changeProjObjType(type: ProjObjTypeEnum): void {
    this.selected = undefined
    this.dlgAttr.hideOtherSolid = type === ProjObjTypeEnum.SEL_PROJ_OBJ
    this.choosePicks()
    this.changeParts()
  }

  private changeParts(): void {
    this.hideOthers()
    this.view.events.emit('updateSelObjNum', this.selected ? 1 : 0)
    void this.loadViews()
  }

  override _onMouseDown(event: PointerEvent): void {
    if (this.dlgAttr.projObjType !== ProjObjTypeEnum.SEL_PROJ_OBJ || event.button !== 0) return
    // A click that hits nothing gives no solidId and leaves the selected part as it is.
    const { solidId } = this.selectJig.getIntersect(event).intersectObj ?? {}
    this.selectJig.removeSelectSet()
    if (solidId) this.addSelProjSolid(solidId)
  }

  /** Picks a part; the same one again gives it back. */
  addSelProjSolid(id: string): void {
    this.selected = this.selected === id ? undefined : id
    this.choosePicks()
    this.changeParts()
  }

  /**
   * Gives back what was hidden before it hides anew, so it can be called after any change of the
   * selection or the flags. With A, B and C visible, D hidden by the user and A selected, the list
   * becomes B and C; D is passed over and so isn't shown later by mistake.
   */
  private hideOthers(): void {
    const { getVisibleHelper: helper } = this.view.viewerStore
    for (const id of this.hidden) helper.changeSolidVisible(id, true)
    this.hidden = []
    const { hideOtherSolid, openProj } = this.dlgAttr
    if (!this.selected || !hideOtherSolid || !openProj) return
    for (const { id, visible } of this.sceneView.meshDataMap.values()) {
      if (!visible || id === this.selected) continue
      helper.changeSolidVisible(id, false)
      this.hidden.push(id)
    }
  }

  /** What is drawn. */
  get solidIds(): string[] {
    if (this.dlgAttr.projObjType === ProjObjTypeEnum.SEL_PROJ_OBJ) return this.selected ? [this.selected] : []
    return [...this.sceneView.meshDataMap.values()].filter(({ visible }) => visible).map(({ id }) => id)
  }

  /**
   * Turns part ids into the indices that the host's call takes. A part with no index, or with
   * neither meshes nor edges, adds nothing to the list.
   */
  private getApiSolids(ids: readonly string[]): number[] {
    return ids.flatMap((id) => {
      const part = this.sceneView.meshDataMap.get(id)
      return part?.index && part.mergedMeshes.length + part.mergedEdges.length ? part.index : []
    })
  }

  /** The cube in whose middle the parts stand, with the drawings on its sides. */
  private plateBox(): Box3 {
    const box = new Box3()
    for (const id of this.solidIds) box.union(this.sceneView.boxOf(id))
    // With nothing to draw, as before a part is picked, the box of the whole scene stands in, so
    // the camera still has something to fit.
    if (box.isEmpty()) box.copy(this.sceneView.box)
    const center = box.getCenter(new Vector3())
    // Parts of 100 x 40 x 20 give a cube of side 1.35 * 100 = 135, which leaves 17.5 free at
    // either end of the longest extent.
    return new Box3().setFromCenterAndSize(
      center,
      new Vector3().setScalar(PLATE * Math.max(...box.getSize(new Vector3()).toArray())),
    )
  }

  /** A panel that opens only now reads it, others hear it. */
  private wait(isWaiting: boolean): void {
    this.dlgAttr.isWaiting = isWaiting
    this.view.events.emit('waitProjData', isWaiting)
  }

  private async loadViews(): Promise<void> {
    const request = ++this.request
    const ids = this.solidIds
    const { getProjectionApi } = this.view.viewerStore
    const solids = this.getApiSolids(ids)
    this.clearGroup()
    // An overtaken call leaves the flag alone, so this one resets it, also when it returns early
    // or finds its answer stored.
    this.wait(false)
    if (!this.dlgAttr.openProj || !solids.length || !getProjectionApi) return
    // Solids 3 and 7 give the key '3,7'; the same key later means no new request.
    const parts = solids.join()
    if (this.proViewData?.parts !== parts) {
      this.wait(true)
      try {
        const answer: unknown = JSON.parse((await getProjectionApi(solids, placements)).result)
        if (request !== this.request) return
        if (!Array.isArray(answer)) return
        this.proViewData = { parts, views: answer }
      } catch (error) {
        this.view.report(error)
        return
      } finally {
        // If call 4 starts while call 3 waits, the end of call 3 must not tell the panel that the
        // waiting is over.
        if (request === this.request) this.wait(false)
      }
    }
    this.buildViews(this.proViewData.views)
  }

  private buildViews(drawings: readonly ProjectedView[]): void {
    const cube = this.plateBox()
    const side = cube.max.x - cube.min.x
    const center = cube.getCenter(new Vector3())
    for (const [name, { answer, sight, right }] of views) {
      // A drawing absent from the answer leaves its side empty; the others are still built.
      const drawing = drawings[answer]
      if (!drawing) continue
      const group = drawnView(`projection.view.${name}`, side, drawing)
      // From the centre half a side along the line of sight: with side 135, FRONT stands at y +
      // 67.5, LEFT at x + 67.5 and TOP at z - 67.5.
      const place = center.clone().addScaledVector(sight, side / 2)
      group.applyMatrix4(new Matrix4().makeTranslation(place).multiply(facing(sight, right)))
      // showChosenViews compares this name with viewType, so the keys of shownViews must equal the
      // values of ProjViewTypeEnum.
      group.name = name
      this.viewContainer.add(group)
    }
    this.sceneView.surroundings.copy(cube)
    this.sceneView.addToScene(this.viewContainer)
    this.showChosenViews()
  }

  private showChosenViews(): void {
    const { viewType } = this.dlgAttr
    for (const view of this.viewContainer.children)
      view.visible = viewType === ProjViewTypeEnum.THREE_VIEWS || viewType === view.name
    this.sceneView.isRender = true
  }

  private clearGroup(): void {
    // Loops over a copy, so that no view is skipped if doDispose takes it out of children.
    for (const view of [...this.viewContainer.children]) this.sceneView.doDispose(view)
    this.sceneView.removeFromScene(this.viewContainer)
  }

  /** Takes the drawings away, and shows what was hidden for them. */
  private clearView(): void {
    clearTimeout(this.timer)
    // Makes an answer still on its way outdated, so it can't put drawings into a closed tool.
    this.request++
    this.wait(false)
    this.clearGroup()
    this.sceneView.surroundings.makeEmpty()
    this.hideOthers()
    if (this.before) this.sceneView.moveTo(this.before)
    this.before = undefined
  }

  override clearJig(): void {
    // Must come before clearView: with openProj still true, hideOthers would hide the other parts
    // again.
    this.dlgAttr.openProj = false
    this.view.viewerStore.setMouseTip()
    this.clearView()
  }

  override destroyJig(): void {
    this.disposers.clear()
    this.clearJig()
  }
}
