/*
 * Turns clicks and rectangles on the canvas into measurements, and keeps the sums of lengths,
 * areas and volumes up to date. What a click hits goes to the chosen measuring function, and the
 * result to the view's `measureStore`, which holds the windows and their marks. When a second pick
 * is needed, the first waits in `store.pending`, which the jig shares with the measuring
 * functions; changing the measurement or clearing the jig has to empty it through `forgetPicks`.
 * The panel steers all this with `updateAttr` and reads the state back with `getAttr`.
 */
import { tell } from '#common/program/notify.ts'
import { type Quaternion, Vector3 } from 'three'
import { MEASUREFUNCID } from '../../model/ids.ts'
import { SOLID_TYPE } from '../../model/kinds.ts'
import type { MeasureResult, MeasureRow } from '../../model/measureResult.ts'
import { createLine, type MarkLine, removeMark, setLinePoints } from '../../viewer/drawnMarks.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import { createSpritePoint } from '../../viewer/pointSprite.ts'
import type { PointerPlace } from '../../viewer/picking/selectModelHelper.ts'
import type { ClientPoint } from '../../viewer/picking/selectionBox.ts'
import { closestPair } from './closestPair.ts'
import { drawDistance } from './drawnResults.ts'
import { canMeasure, measureFunctions, measureVolume } from './measurements.ts'
import type { MeasureDialog } from './measureStore.ts'
import type { MeasurePick } from './picks.ts'
import { type CoordinateSystem, getPointOnProjectionPlane } from './projections.ts'
import { PointShape } from './shapes.ts'
import type { LengthUnit } from './values.ts'

/** What the panel and the windows of the results send. */
export interface MeasureMessages {
  /** The measurement that the next picks are for; "clear" closes all windows. */
  operationId: MEASUREFUNCID
  unit: LengthUnit
  accuracy: number
  /** For results to come. */
  defaultCS: CoordinateSystem
  dlgCS: CoordinateSystem & { dlgId: string }
  /** Lays a distance onto a plane: 0 none, 1 XY, 2 XZ, 3 YZ. */
  changeDlgPj: { dlgId: string; pjMeshNUm: number; pjQua?: Quaternion }
  ChangeDlgPjLineVis: { id: string; visible: boolean }
  expandDlgId: string
  /**
   * Counts just together with `expandDlgId`; left out, the window is opened.
   */
  expand: boolean
  closeDlgId: string
  moveDlg: { id: string; to: { x: number; y: number } | { width: number } }
}

const { AREA, INTELLIGENTMEASURE, LENGTH, REFERENCE, VOLUME } = MEASUREFUNCID

/** Measurements of which several are added up. */
const volume = { name: 'dialog.total_volume', unit: 'mm³' }
/**
 * Being listed here also changes how `measure` treats picks: a repeated one is ignored, and
 * earlier ones stay lit.
 */
const totals: Partial<Record<MEASUREFUNCID, Pick<MeasureRow, 'name' | 'unit'>>> = {
  [LENGTH]: { name: 'dialog.total_length', unit: 'mm' },
  [AREA]: { name: 'dialog.total_area', unit: 'mm²' },
  [VOLUME]: volume,
}

/**
 * Indexed by `pjMeshNUm`; 0 gives undefined, which stands for the distance in space.
 */
const planes = [undefined, 'XY', 'XZ', 'YZ'] as const

/** Of more solids only the sum is told: so many windows would cover the model. */
const MOST_WINDOWS = 20

/** A pointer that moved less is still where it was pressed, in pixels. */
const STILL = 4

/** Whether a result tells about what was picked; volumes are those of whole solids. */
const isOf = ({ funcId, selectModelList: [model] }: MeasureDialog, { object }: MeasurePick) =>
  funcId === VOLUME ? model.solidId === object.solidId : model === object

/** Measures what is picked. */
export class MeasureJig extends BaseJig {
  private func: MEASUREFUNCID = INTELLIGENTMEASURE
  /** Corners of a rectangle that takes solids. */
  private press?: PointerEvent
  private frame?: MarkLine
  /** The window that tells about a pick while a second one is awaited. */
  private told?: string
  private endVisibility?: () => void

  private get store() {
    return this.view.measureStore
  }

  get dialogList(): MeasureDialog[] {
    // A new array each time, so windows may be closed while one walks through it.
    return this.store.getMeasureDlg
  }

  override init(): void {
    const { sceneView } = this
    // The mark of a picked point names its part in `userData`. A part that isn't known doesn't
    // count as hidden.
    const isHidden = ({ object }: MeasurePick) =>
      sceneView.meshDataMap.get(object.solidId ?? object.userData.part)?.visible === false
    this.endVisibility = sceneView.onVisibilityChanged.addEventListener(() => {
      if (!this.store.pending.some(isHidden)) return
      this.forgetPicks()
      // Another jig may have the pointer by now; setting kinds and tip would overwrite what that
      // one asks for.
      if (this.view.JigManager.current === this) this.takePointer()
    })
  }

  override prepare(): void {
    if (!this.sceneView.measureDataLoaded) this.view.events.emit('loadMeasureData')
    const current = this.store.systems.find(({ isCurrent }) => isCurrent)
    if (current) this.store.setDefaultCS(current)
    // Goes on with the measurement that was chosen last, but without a waiting pick.
    this.choose(this.func)
  }

  override getAttr() {
    const { getUnit: unit, getAccuracy: accuracy, getDefaultCS: defaultCS } = this.store
    return {
      ...{ unit, accuracy, defaultCS, systems: this.store.systems },
      operationId: this.func,
      canMeasure: (id: MEASUREFUNCID) => canMeasure(this.view, id),
      dialogs: this.dialogList,
      windows: this.store.shownDialogs,
    }
  }

  override updateAttr(attr: Partial<MeasureMessages>): void {
    const { store } = this
    if (attr.operationId === MEASUREFUNCID.CLEAR) {
      store.clear()
      this.forgetPicks()
    } else if (attr.operationId) this.choose(attr.operationId)
    // Accuracy is compared with undefined because 0 decimals is a choice too. Whichever of the two
    // wasn't sent keeps its value.
    if (attr.unit || attr.accuracy !== undefined)
      store.setUnitAndAccuracy(attr.unit ?? store.getUnit, attr.accuracy ?? store.getAccuracy)
    if (attr.defaultCS) store.setDefaultCS(attr.defaultCS)
    if (attr.dlgCS) store.changeDlgCS(attr.dlgCS.dlgId, attr.dlgCS)
    if (attr.changeDlgPj) this.changeProjectionPlane(attr.changeDlgPj)
    if (attr.ChangeDlgPjLineVis) store.changeProjDlgVisible(attr.ChangeDlgPjLineVis.id, attr.ChangeDlgPjLineVis.visible)
    if (attr.expandDlgId) store.changeDlgExpand(attr.expand ?? true, attr.expandDlgId)
    if (attr.moveDlg) store.moveDialog(attr.moveDlg.id, attr.moveDlg.to)
    // Doesn't go straight to the store, because the sum and the lit parts have to follow.
    if (attr.closeDlgId) this.closeDialog(attr.closeDlgId)
  }

  private choose(func: MEASUREFUNCID): void {
    if (!measureFunctions[func]) return
    // If the model can't serve a measurement, the former one stays chosen, together with its
    // waiting pick.
    if (!canMeasure(this.view, func)) {
      tell('viewer3d.noFaces')
      return
    }
    this.func = func
    // Has to come before `takePointer`, which picks its tip by what is waiting; the other way
    // round the new tip would be wiped again.
    this.forgetPicks()
    this.takePointer()
  }

  /**
   * Leaves waiting picks alone: while there is one, the tip asks for the second.
   */
  override takePointer(): void {
    const { kinds = [], tip } = measureFunctions[this.func] ?? {}
    this.selectJig.selectType = kinds
    this.view.viewerStore.setMouseTip(this.store.pending.length ? 'message.mouseTip2' : tip)
  }

  /** A pick that waits belongs to its measurement. */
  private forgetPicks(): void {
    this.unmark(this.store.pending.splice(0))
    this.told = undefined
    this.selectJig.removeSelectSet()
    this.view.viewerStore.setMouseTip()
  }

  /**
   * Leaves the windows of results open; `destroyJig` closes them as well.
   */
  override clearJig(): void {
    this.forgetPicks()
    this.endFrame()
    this.selectJig.removeHover()
  }

  override destroyJig(): void {
    this.endVisibility?.()
    this.clearJig()
    this.store.clear()
  }

  override _onMouseMove(event: PointerEvent): void {
    if (this.press && event.buttons & 1) this.drawFrame(this.press, event)
  }

  override _onMouseDown(event: PointerEvent): void {
    if (event.button !== 0) return
    // For volumes a press may begin a rectangle, so the pick is put off until the button is
    // released. Other measurements take it at once.
    if (this.func === VOLUME) this.press = event
    else this.takePick(event)
  }

  override _onMouseUp(event: PointerEvent): void {
    const { press } = this
    if (!press || event.button !== 0) return
    // Also resets `press`, which is why that was read before.
    this.endFrame()
    const [start, end] = [press, event].map(({ clientX: x, clientY: y }) => ({ x, y }))
    // A move by 3 and 2 pixels, about 3.6, is still a click; one by 3 and 3, about 4.24, is a
    // rectangle. A click counts where it was pressed.
    if (Math.hypot(end.x - start.x, end.y - start.y) <= STILL) this.takePick(press)
    else this.selectionBox(start, end, event.shiftKey)
  }

  /** Measures what lies under the pointer. */
  takePick(place: PointerPlace): void {
    const { intersectObj } = this.selectJig.getIntersect(place)
    const { highlight, displayPointPos } = this.selectJig.getObjIntersect(intersectObj)
    const isSolid = this.selectJig.selectType.includes(SOLID_TYPE) && intersectObj?.solidId
    if (!intersectObj || !(displayPointPos || highlight || isSolid)) return
    const point = (displayPointPos ?? intersectObj.point)?.clone()
    if (!point) return
    const mark = displayPointPos && createSpritePoint(this.sceneView, point, 'click')
    // Ties the mark to its part, so that a waiting pick or a result at this point can follow
    // whether the part is shown and where it stands.
    if (mark) mark.userData.part = intersectObj.solidId ?? intersectObj.userData.part
    this.measure({ object: mark ?? intersectObj, point })
  }

  /** Takes a pick into the measurement that was chosen. */
  measure(pick: MeasurePick): void {
    const { store, told } = this
    // Put together before the measuring function runs, since that may change `pending`.
    const picks = [...store.pending, pick]
    const known =
      totals[this.func] && this.dialogList.find((dialog) => dialog.funcId === this.func && isOf(dialog, pick))
    // What is added up counts once.
    if (known) return
    // What is added up stays lit, so that one sees it; else only the new measurement does.
    if (picks.length === 1 && !totals[this.func]) this.unlight((id) => id !== pick.object.occId)
    const result = measureFunctions[this.func]?.measure(this.view, pick, this.func)
    // Picks that no longer wait are used up, so their point marks go; a first pick keeps its mark
    // until the second one comes.
    this.unmark(picks.filter((known) => !store.pending.includes(known)))
    if (!result) return
    // What a pick says of itself makes room for what it says together with the second one.
    if (told && picks.length === 2) store.closeMeasureDlg(told)
    const dialog = this.addDialog(result)
    this.told = store.pending.length ? dialog?.id : undefined
  }

  private unlight(isOut: (id: string) => boolean): void {
    // Walks through a copy, because deleting changes the set.
    for (const id of [...this.selectJig.selectSet]) if (isOut(id)) this.selectJig.deleteSelected(id)
  }

  private unmark(picks: readonly MeasurePick[]): void {
    // Sprites were drawn just for the pick, while meshes belong to the model and have to stay.
    for (const { object } of picks) if ('isSprite' in object) removeMark(this.sceneView, object)
  }

  addDialog(result: MeasureResult): MeasureDialog | undefined {
    const dialog = this.store.addMeasureDlg(result)
    if (dialog) this.measureReferences(result.funcId)
    return dialog
  }

  private closeDialog(id: string): void {
    // Looked up first, because its models and its kind are still needed after it is closed.
    const dialog = this.store.getDialogById(id)
    if (!dialog) return
    this.store.closeMeasureDlg(id)
    this.unlight((lit) => dialog.selectModelList.some(({ occId, solidId }) => lit === occId || lit === solidId))
    this.measureReferences(dialog.funcId)
  }

  /** Measures a distance as it looks on a plane through its first point. */
  changeProjectionPlane({ dlgId, pjMeshNUm, pjQua }: MeasureMessages['changeDlgPj']): void {
    const dialog = this.store.getDialogById(dlgId)
    if (dialog?.resultP.length !== 2) return
    const [p1, p2] = dialog.resultP
    const plane = planes[pjMeshNUm]
    // From (0, 0, 0) to (30, 40, 120) the end on XY is (30, 40, 0), so 50 is told in place of 130.
    const end = plane ? getPointOnProjectionPlane(p1, p2, plane, pjQua) : p2
    const pair = closestPair(new PointShape(p1), new PointShape(end))
    const data = [{ name: 'dialog.distance', value: pair.distance, unit: 'mm' }]
    const { title, funcId, selectModelList: model, resultP } = dialog
    // `false` keeps the ends in space and the shares, so the next plane starts from the real
    // distance and 0 can bring it back.
    this.store.changeMeasureDlg({ title, funcId, model, resultP, data, ...drawDistance(pair) }, dlgId, false)
    dialog.currentProjection = pjMeshNUm
  }

  /** Measures the volumes of all solids that a rectangle takes; with the Shift key also of those that lie behind others. */
  selectionBox(start: ClientPoint, end: ClientPoint, withHidden = false): void {
    const { sceneView, selectJig, store } = this
    selectJig.removeSelectSet()
    const results = selectJig.boxSelect(start, end, withHidden).flatMap((id) => {
      // One mesh is enough to stand for its solid. Solids without a mesh or a volume are left out.
      const [object] = sceneView.meshDataMap.get(id)?.mergedMeshes ?? []
      return (object && measureVolume(this.view, { object, point: sceneView.boxOf(id).getCenter(new Vector3()) })) ?? []
    })
    // With 20 results each gets a window, and the sum one more; with 21 there is just the sum.
    if (results.length > MOST_WINDOWS) {
      const value = results.reduce((sum, { data: [{ value }] }) => sum + value, 0)
      const { name, unit } = volume
      const model = results.flatMap(({ model }) => model)
      // As a REFERENCE it is treated like other sums, so the next one replaces it. Through its
      // models it vanishes while one of them is moved or hidden.
      store.addMeasureDlg({ ...results[0], model, title: name, funcId: REFERENCE, data: [{ name, value, unit }] })
      return
    }
    // Bypasses `addDialog`, so that the sum is made once after the loop and not anew for each
    // solid.
    for (const result of results) store.addMeasureDlg(result)
    this.measureReferences(VOLUME)
  }

  /** Adds up all results of one kind that are shown, in place of the sum that was there before. */
  measureReferences(funcId: MEASUREFUNCID): void {
    const total = totals[funcId]
    if (!total) return
    // This `funcId` is the window's own and hides the parameter. Old sums go first, so none is
    // left when fewer than two results remain.
    for (const { id, funcId } of this.dialogList) if (funcId === REFERENCE) this.store.closeMeasureDlg(id)
    const counted = this.dialogList.filter((dialog) => dialog.funcId === funcId && dialog.dialogVisible)
    if (counted.length < 2) return
    // Adds unrounded values, so the accuracy that is shown doesn't matter. Just the first row of a
    // result counts.
    const value = counted.reduce((sum, { detailData: [first] }) => sum + (first?.originValue ?? 0), 0)
    const sum: MeasureResult = {
      ...{ title: total.name, funcId: REFERENCE, data: [{ ...total, value }] },
      ...{ pos: counted.at(-1)?.dialogPosition3D.clone(), model: [], helpers: [], resultP: [] },
    }
    // The sum has no models of its own; `counted` lends it their places, so it vanishes when one
    // of those parts is moved or hidden.
    this.store.addMeasureDlg(sum, counted)
  }

  private drawFrame(start: PointerEvent, end: PointerEvent): void {
    const { canvas } = this.sceneView
    // Pointer events count from the corner of the browser's viewport, the unprojection from that
    // of the canvas.
    const { left, top } = canvas?.getBoundingClientRect() ?? { left: 0, top: 0 }
    const at = (x: number, y: number) =>
      this.sceneView.unProjectionFromScreen({ x: `${x - left}px`, y: `${y - top}px` })
    const corners = [
      at(start.clientX, start.clientY),
      at(end.clientX, start.clientY),
      at(end.clientX, end.clientY),
      at(start.clientX, end.clientY),
      at(start.clientX, start.clientY),
    ].filter((corner): corner is Vector3 => !!corner)
    // The first corner is repeated to close the outline, which makes five. If one can't be
    // unprojected, the frame stays as it was.
    if (corners.length < 5) return
    if (this.frame) setLinePoints(this.frame, corners)
    else this.sceneView.addMark((this.frame = createLine(corners, '#1A57A8')))
    this.sceneView.isRenderMarks = true
  }

  private endFrame(): void {
    if (this.frame) removeMark(this.sceneView, this.frame)
    this.frame = this.press = undefined
  }
}
