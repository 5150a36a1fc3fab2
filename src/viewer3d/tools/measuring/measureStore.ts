import { type Matrix4, type Object3D, Vector3 } from 'three'
import { Disposers } from '#common/disposers.ts'
import { COMPARED, type MEASUREFUNCID, WCS } from '../../model/ids.ts'
import type { MeasureResult } from '../../model/measureResult.ts'
import type { ModelObject } from '../../model/meshData.ts'
import { worldToCss } from '../../viewer/camera/screenSpace.ts'
import { createLinkLine, type MarkLine, removeMark, updateLinkLine, type WindowPlace } from '../../viewer/drawnMarks.ts'
import type { FileView } from '../../viewer/fileView.ts'
import type { MeasurePick } from './picks.ts'
import { type CoordinateSystem, getObjectCoordinate } from './projections.ts'
import { shareResults } from './shares.ts'
import { isCoordinate, type LengthUnit, type ShownRow, updateUnitAndAccuracy } from './values.ts'
import { boundaryControl, freePlace, sizeOf, WINDOW } from './windowPlaces.ts'

/** The small window that tells a result. */
export interface MeasureDialog {
  readonly id: string
  title: string
  funcId: MEASUREFUNCID
  detailData: ShownRow[]
  /** Where it is tied to the model. */
  dialogPosition3D: Vector3
  dialogVisible: boolean
  isExpand: boolean
  /** On the canvas. */
  dialogPosition: WindowPlace
  /** In which the result is told. */
  coordinateSystem?: CoordinateSystem
  /** 0 none, 1 XY, 2 XZ, 3 YZ. */
  currentProjection: number
  /** What was measured. */
  selectModelList: ModelObject[]
  resultP: Vector3[]
  /** What shows the result in the model. */
  helpers: Object3D[]
  linkLine?: MarkLine
  /** Of the line that it tells about, where several look alike. */
  color?: string
  /** Where the measured parts stood. */
  places: ReadonlyMap<string, Matrix4>
  /** They stand elsewhere now or are hidden, so nothing of it is shown until they are back. */
  isAway: boolean
  /** The result's shares along the axes x, y and z, once somebody wants to see them. */
  shares?: MeasureDialog[]
}

/** Whoever lets the user make coordinate systems. */
interface SystemHolder {
  referenceObjStore?: {
    getReferenceCSMap: ReadonlyMap<string, { object: NonNullable<CoordinateSystem['obj']>; isCurrent: boolean }>
  }
}

/** Results of measuring, their windows, and the unit in which they are told. */
export class MeasureStore {
  /** Picks of a measurement that needs a second one. */
  readonly pending: MeasurePick[] = []
  private readonly dialogs = new Map<string, MeasureDialog>()
  private readonly disposers = new Disposers()
  private added = 0
  private unit: LengthUnit = 'mm'
  private accuracy = 2
  private defaultCS?: CoordinateSystem

  constructor(private readonly view: FileView) {
    const { onFrame, onPlaceChanged, onVisibilityChanged } = view.sceneView
    let isMoved = false
    const moved = () => {
      isMoved = true
    }
    this.disposers
      .add(onPlaceChanged.addEventListener(moved))
      .add(onVisibilityChanged.addEventListener(moved))
      .add(
        onFrame.addEventListener(() => {
          if (isMoved) this.followParts()
          isMoved = false
          this.updateLinkLines()
        }),
      )
      .add(view.events.on('noticeUpdateReferenceCSManageDlg', () => this.followSystems()))
  }

  /** The user's coordinate systems, as far as there are any. */
  get systems(): (CoordinateSystem & { isCurrent: boolean })[] {
    const { referenceObjStore } = this.view as unknown as SystemHolder
    const systems = [...(referenceObjStore?.getReferenceCSMap ?? [])]
    return systems.map(([name, { object, isCurrent }]) => ({ name, isCurrent, obj: object }))
  }

  /** What is told in a system that was changed is told anew; one that is gone makes room for the one in use. */
  private followSystems(): void {
    const systems = new Map(this.systems.map((system) => [system.name, system]))
    const inUse = [...systems.values()].find(({ isCurrent }) => isCurrent)
    const changed = (known?: CoordinateSystem) => {
      const system = known && (systems.get(known.name) ?? inUse)
      return system?.obj === known?.obj ? undefined : system
    }
    this.defaultCS = changed(this.defaultCS) ?? this.defaultCS
    for (const { id, coordinateSystem } of this.getMeasureDlg) {
      const system = changed(coordinateSystem)
      if (system) this.changeDlgCS(id, system)
    }
  }

  /** Those of the results, in the order in which they were found. */
  get getMeasureDlg(): MeasureDialog[] {
    return [...this.dialogs.values()]
  }

  /** Those of the shares along the axes. */
  get getProjectDlg(): MeasureDialog[] {
    return this.getMeasureDlg.flatMap(({ shares = [] }) => shares)
  }

  get shownDialogs(): MeasureDialog[] {
    return this.getMeasureDlg
      .filter(({ isAway }) => !isAway)
      .flatMap((dialog) => [dialog, ...(dialog.shares ?? [])])
      .filter(({ dialogVisible }) => dialogVisible)
  }

  getDialogById(id: string): MeasureDialog | undefined {
    return this.dialogs.get(id) ?? this.getProjectDlg.find((dialog) => dialog.id === id)
  }

  get getUnit(): LengthUnit {
    return this.unit
  }
  get getAccuracy(): number {
    return this.accuracy
  }
  get getDefaultCS(): CoordinateSystem | undefined {
    return this.defaultCS
  }

  setUnitAndAccuracy(unit: LengthUnit, accuracy: number): void {
    this.unit = unit
    this.accuracy = accuracy
    for (const { detailData } of [...this.getMeasureDlg, ...this.getProjectDlg])
      updateUnitAndAccuracy(detailData, unit, accuracy)
    this.changed()
  }

  /** For results to come; those that are there keep theirs. */
  setDefaultCS(system?: CoordinateSystem): void {
    this.defaultCS = system
  }

  /** A sum tells about the parts of what it `counts`. */
  addMeasureDlg(result: MeasureResult, counts: readonly MeasureDialog[] = []): MeasureDialog | undefined {
    const dialog = this.createDialog(result)
    if (!dialog) return undefined
    if (counts.length) dialog.places = new Map(counts.flatMap(({ places }) => [...places]))
    dialog.isAway = this.isElsewhere(dialog)
    this.dialogs.set(dialog.id, dialog)
    this.show(dialog)
    this.changed()
    return dialog
  }

  private createDialog(result: MeasureResult): MeasureDialog | undefined {
    const { title, funcId, pos, model, helpers, resultP } = result
    if (!pos) return undefined
    const { sceneView } = this.view
    const taken = this.shownDialogs.map(({ dialogPosition, detailData }) => ({
      ...dialogPosition,
      rows: detailData.length,
    }))
    const dialog: MeasureDialog = {
      id: `${new Date()}#${this.added++}`,
      ...{ title, funcId, helpers, resultP, selectModelList: model },
      detailData: this.rowsOf(result),
      dialogPosition3D: pos,
      dialogVisible: true,
      isExpand: true,
      dialogPosition: freePlace(worldToCss(sceneView.controls, pos), result.data.length, taken, sceneView),
      currentProjection: 0,
      places: this.placesOf(model),
      isAway: false,
    }
    this.express(dialog, this.defaultCS)
    return dialog
  }

  private placesOf(models: readonly ModelObject[]): Map<string, Matrix4> {
    const { meshDataMap } = this.view.sceneView
    return new Map(
      models.flatMap(({ solidId, userData }) => {
        const part = meshDataMap.get(solidId ?? userData.part)
        return part ? [[part.id, part.place.clone()]] : []
      }),
    )
  }

  /** A result tells about parts as they stood when they were measured. */
  private isElsewhere({ places }: MeasureDialog): boolean {
    const { meshDataMap } = this.view.sceneView
    return [...places].some(([id, place]) => {
      const part = meshDataMap.get(id)
      return !part?.visible || !part.place.equals(place)
    })
  }

  private followParts(): void {
    let isOther = false
    for (const dialog of this.getMeasureDlg) {
      const isAway = this.isElsewhere(dialog)
      if (isAway === dialog.isAway) continue
      isOther = true
      for (const shown of [dialog, ...(dialog.shares ?? [])]) {
        shown.isAway = isAway
        if (isAway) this.takeOut(shown)
        else if (shown.dialogVisible) this.show(shown)
      }
    }
    if (isOther) this.changed()
  }

  /** Tells a result in a coordinate system. */
  changeDlgCS(id: string, system?: CoordinateSystem): void {
    const dialog = this.dialogs.get(id)
    if (!dialog) return
    this.express(dialog, system)
    const isShared = dialog.shares?.some(({ dialogVisible }) => dialogVisible) ?? false
    this.closeProjectMeasureDlgItem(id)
    if (isShared) this.changeProjDlgVisible(id, true)
    this.changed()
  }

  private express(dialog: MeasureDialog, system?: CoordinateSystem): void {
    dialog.coordinateSystem = system
    const { detailData, dialogPosition3D } = dialog
    if (!detailData.every(isCoordinate)) return
    const place = getObjectCoordinate(dialogPosition3D, system).add(this.originOf(system))
    detailData.forEach((row, i) => {
      row.originValue = place.getComponent(i)
    })
    updateUnitAndAccuracy(detailData, this.unit, this.accuracy)
  }

  /** The systems of models tell places as their files do; in one that somebody has made they count from there. */
  private originOf(system?: CoordinateSystem): Vector3 {
    const { sceneView, host } = this.view
    if (!system?.obj || (system.name === WCS && !system.obj.position.lengthSq())) return sceneView.origin
    const origins = host.compare?.origins ?? []
    return origins.find((_, side) => COMPARED[side] === system.name) ?? new Vector3()
  }

  private rowsOf({ data }: MeasureResult): ShownRow[] {
    const rows = data.map(({ name, value, unit }) => ({ name, unit, value: '', originValue: value }))
    updateUnitAndAccuracy(rows, this.unit, this.accuracy)
    return rows
  }

  /** Puts another result into a window. Its shares belong to the old ends, and go with them. */
  changeMeasureDlg(result: MeasureResult, id: string, changesEnds = true): void {
    const dialog = this.dialogs.get(id)
    if (!dialog || !result.pos) return
    this.hide(dialog)
    Object.assign(dialog, { detailData: this.rowsOf(result), dialogPosition3D: result.pos, isExpand: true })
    dialog.helpers = result.helpers
    if (changesEnds) {
      dialog.resultP = result.resultP
      dialog.currentProjection = 0
      this.closeProjectMeasureDlgItem(id)
    }
    this.show(dialog)
    this.changed()
  }

  closeMeasureDlg(id: string): void {
    const dialog = this.getDialogById(id)
    if (!dialog) return
    if (this.dialogs.delete(id)) {
      for (const share of dialog.shares ?? []) this.hide(share)
      this.hide(dialog)
    } else this.setVisible(dialog, false)
    this.changed()
  }

  clear(): void {
    for (const id of [...this.dialogs.keys()]) this.closeMeasureDlg(id)
  }

  /** Takes the shares of a result away. */
  closeProjectMeasureDlgItem(id: string): void {
    const dialog = this.dialogs.get(id)
    for (const share of dialog?.shares ?? []) this.hide(share)
    if (dialog) dialog.shares = undefined
  }

  /** Lets a window stand elsewhere on the canvas, or be wider. */
  moveDialog(id: string, change: { x: number; y: number } | { width: number }): void {
    const dialog = this.getDialogById(id)
    if (!dialog) return
    const place = dialog.dialogPosition
    if ('width' in change) place.width = Math.min(Math.max(change.width, WINDOW.least), WINDOW.most)
    else Object.assign(place, boundaryControl(change, this.view.sceneView, sizeOf(place, dialog.detailData.length)))
    this.changed()
  }

  /** Opens a window or folds it up; without an identifier all of them. */
  changeDlgExpand(expand: boolean, id?: string): void {
    for (const dialog of [...this.getMeasureDlg, ...this.getProjectDlg])
      if (id === undefined || dialog.id === id) dialog.isExpand = expand
    this.changed()
  }

  /** Shows the shares of a distance or an area along the axes. */
  changeProjDlgVisible(id: string, visible: boolean): void {
    const dialog = this.dialogs.get(id)
    if (!dialog) return
    if (visible && !dialog.shares) {
      dialog.shares = []
      for (const { color, ...result } of shareResults(this.view, dialog)) {
        const share = this.createDialog(result)
        if (!share) continue
        share.color = color
        share.isAway = dialog.isAway
        dialog.shares.push(share)
        this.show(share)
      }
    } else for (const share of dialog.shares ?? []) this.setVisible(share, visible)
    this.changed()
  }

  private setVisible(dialog: MeasureDialog, visible: boolean): void {
    if (dialog.dialogVisible === visible) return
    dialog.dialogVisible = visible
    if (visible) this.show(dialog)
    else this.takeOut(dialog)
  }

  private show(dialog: MeasureDialog): void {
    if (dialog.isAway) return
    const { sceneView } = this.view
    dialog.linkLine ??= createLinkLine(sceneView, dialog.dialogPosition3D, dialog.dialogPosition)
    for (const object of objectsOf(dialog)) sceneView.addMark(object)
  }

  private takeOut(dialog: MeasureDialog): void {
    for (const object of objectsOf(dialog)) this.view.sceneView.removeFromScene(object)
  }

  /** Takes a window's objects out of the scene for good. */
  private hide(dialog: MeasureDialog): void {
    for (const object of objectsOf(dialog)) removeMark(this.view.sceneView, object)
    dialog.linkLine = undefined
    dialog.helpers = []
  }

  /** Before a frame is drawn: the camera may stand elsewhere. */
  private updateLinkLines(): void {
    for (const { linkLine, dialogPosition3D, dialogPosition } of this.shownDialogs)
      if (linkLine) updateLinkLine(this.view.sceneView, linkLine, dialogPosition3D, dialogPosition)
  }

  /** Windows and the list of results are read anew. */
  changed(): void {
    this.view.sceneView.isRenderMarks = true
    this.view.events.emit('updateMeasureResTableData')
  }

  dispose(): void {
    this.disposers.clear()
  }
}

const objectsOf = ({ linkLine, helpers }: MeasureDialog): Object3D[] => (linkLine ? [linkLine, ...helpers] : helpers)
