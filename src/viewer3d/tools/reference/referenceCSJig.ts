/*
 * Lets the user build or change a coordinate system by picks, by dragging a handle or by typed
 * values. All three ways end in update, which replaces the form, moves the preview and the handle
 * to where the form stands, and tells the panel to read getAttr again. The stage says what the
 * next pick is for; after a successful pick the first missing part becomes the next stage. The
 * store is given the result only on apply. An edit begun with systems.edit(value, true) is closed
 * by endEdit, unless apply hands the system over first.
 */
import { Quaternion, Vector3 } from 'three'
import { JIGID } from '../../model/ids.ts'
import { type PickKind, POINT_TYPE } from '../../model/kinds.ts'
import { isPlace } from '../../model/limits.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import { type HandlePart, MoveHandle } from '../handle/moveHandle.ts'
import { type MeasurePick, shapeOf, slopeOf } from '../measuring/picks.ts'
import { discard } from './keptObjects.ts'
import { COMPARED, WCS } from '../../model/ids.ts'
import type { ReferenceSystem } from './referenceObjStore.ts'
import {
  type AxisName,
  AXES,
  type Direction,
  formAt,
  isSound,
  movedTo,
  settled,
  standingOf,
  type SystemForm,
  turnedTo,
  worldForm,
} from './systemForm.ts'
import { SystemObject } from './systemObject.ts'

export type SystemStage = 'origin' | 'xDirection' | 'yDirection'

const { POINT } = POINT_TYPE

/**
 * A plane serves for directions only, where its normal is used. A line picked for the origin gives
 * the spot under the pointer, not one of its ends.
 */
const stages: Record<SystemStage, { kinds: readonly PickKind[]; tip: string }> = {
  origin: { kinds: [POINT, 'line'], tip: 'message.system_origin' },
  xDirection: { kinds: [POINT, 'line', 'plane'], tip: 'message.system_direction' },
  yDirection: { kinds: [POINT, 'line', 'plane'], tip: 'message.system_direction2' },
}

/** What the panel sends. */
export interface SystemMessages {
  /** What the next pick is for. */
  stage: SystemStage
  newName: string
  currentDirAxis: AxisName
  currentProAxis: AxisName
  /** Turns the axis of a direction round. */
  reverse: 'first' | 'second'
  offset: Vector3
  /** Degrees. */
  rotate: Vector3
  isCurrent: boolean
  /** The name of a system that is to be changed. */
  edit: string
  /** Puts the world's system back where the model has its origin. */
  reset: true
  /** Keeps what is shown. */
  apply: true
  /** Gives it up. */
  cancel: true
}

/** Builds a coordinate system: an origin and two directions are picked, then it is dragged or typed to its place. */
export class ReferenceCSJig extends BaseJig {
  private form: SystemForm = worldForm()
  private haveOrigin = false
  private stage?: SystemStage
  private newName = ''
  private isCurrent = true
  private preview?: SystemObject
  private handle?: MoveHandle
  /** What is being changed; it stays as it is until the change is applied. */
  private edited?: ReferenceSystem

  private get store() {
    return this.view.referenceObjStore
  }

  /**
   * Spaces round the name don't count, so 'UCS_1 ' clashes with 'UCS_1'. The system being changed
   * may keep its own name; it is told apart by identity, not by name.
   */
  private get haveSameName(): boolean {
    const known = this.store.systems.map.get(this.newName.trim())
    return Boolean(known) && known !== this.edited
  }

  /**
   * Apply does nothing until this holds.
   */
  private get isWhole(): boolean {
    return this.haveOrigin && Boolean(this.form.first && this.form.second)
  }

  private get isWorld(): boolean {
    return this.edited?.name === WCS
  }

  override prepare(): void {
    // The loading is only asked for here; begin doesn't wait for it.
    if (!this.sceneView.measureDataLoaded) this.view.events.emit('loadMeasureData')
    this.begin()
  }

  override getAttr() {
    const { form, stage, newName, isCurrent, haveSameName, haveOrigin, edited, isWhole } = this
    return {
      isOfModel: this.isCompare || this.isWorld,
      isWorld: this.isWorld,
      panelTitle: edited && !this.isCompare ? 'viewer3d.system.change' : undefined,
      ...{ stage, newName, isCurrent, haveSameName, haveOrigin, isWhole, isModify: Boolean(edited) },
      ...{ haveFirst: Boolean(form.first), haveSecond: Boolean(form.second) },
      ...{ currentDirAxis: form.directional, currentProAxis: form.project },
      ...{ offset: form.offset, rotate: form.rotation },
    }
  }

  /**
   * One message may carry several fields, and their order here counts: values are taken before
   * apply, so a name and apply can come together. An edit comes after the name and overwrites it
   * with that of the system it opens.
   */
  override updateAttr(attr: Partial<SystemMessages>): void {
    const { stage, newName, currentDirAxis, currentProAxis, reverse, offset, rotate, isCurrent, edit } = attr
    if (stage) this.initSelectAndTip(stage)
    // Compared with undefined so that an emptied name field is taken too; apply then refuses the
    // empty name.
    if (newName !== undefined) this.newName = newName
    if (isCurrent !== undefined) this.isCurrent = isCurrent
    if (currentDirAxis) this.chooseAxes(currentDirAxis, this.form.project)
    // Reads the form again, after the line above may have moved the second axis out of the way, so
    // a message with both axes ends with the pair it asks for.
    if (currentProAxis) this.chooseAxes(this.form.directional, currentProAxis)
    if (reverse) this.reverse(reverse)
    if (offset && isPlace(offset.toArray())) this.update({ ...this.form, offset })
    // The typed angles replace the earlier rotation and are not added to it.
    if (rotate && isPlace(rotate.toArray())) this.update({ ...settled(this.form), rotation: rotate })
    if (edit) this.initEditAxis(edit)
    if (attr.reset && this.isWorld) this.update(formAt(new Vector3(), new Quaternion()))
    if (attr.apply) this.apply()
    if (attr.cancel) this.begin()
  }

  /** Begins a new system, and gives up what was there. Of two compared models each has one, which is changed. */
  private begin(): void {
    this.endEdit()
    if (this.isCompare) {
      this.initEditAxis(COMPARED[this.view.viewerStore.compareMatrix?.curEditIndex ?? 0])
      // Editing ends in nextStage, which finds nothing left to pick in a complete system and
      // leaves no stage, so the origin is asked for explicitly.
      this.initSelectAndTip('origin')
      return
    }
    const { map } = this.store.systems
    let count = map.size
    // The size is only a first guess, since deletions leave gaps. With three systems, one of them
    // named UCS_3, the guess UCS_3 is taken and UCS_4 is used.
    while (map.has(`UCS_${count}`)) count++
    this.newName = `UCS_${count}`
    this.isCurrent = true
    this.haveOrigin = false
    // Has to come before update, which would otherwise find no preview or handle to put in place.
    this.showTools()
    this.update(worldForm())
    this.initSelectAndTip('origin')
  }

  private showTools(): void {
    // Handle and preview are made and dropped together, so the handle stands for both, and
    // beginning again reuses them.
    if (this.handle) return
    this.handle = new MoveHandle(this.view, { tool: this, onMove: (part) => this.followHandle(part) })
    this.preview = new SystemObject(this.sceneView, '')
    this.sceneView.addMark(this.preview)
  }

  override takePointer(): void {
    const { stage } = this
    // Without a stage nothing can be picked and the tip is cleared, which leaves the pointer to
    // the handle.
    this.selectJig.selectType = stage ? stages[stage].kinds : []
    this.view.viewerStore.setMouseTip(stage && stages[stage].tip)
  }

  initSelectAndTip(stage?: SystemStage): void {
    this.stage = stage
    this.takePointer()
    this.view.events.emit('noticeUpdateReferenceCSDlg')
  }

  /** What the next pick is good for. */
  private nextStage(): void {
    const { haveOrigin, form } = this
    // With an origin and a first direction this gives 'yDirection'. Picking the origin again when
    // both directions are there gives no stage, so they needn't be picked anew.
    this.initSelectAndTip(!haveOrigin ? 'origin' : !form.first ? 'xDirection' : !form.second ? 'yDirection' : undefined)
  }

  private update(form: SystemForm): void {
    this.form = form
    const { position, quaternion } = standingOf(form)
    this.preview?.position.copy(position)
    this.preview?.quaternion.copy(quaternion)
    // During a drag the handle leads and the form follows; placing it then would work against the
    // pointer.
    if (!this.handle?.isDragged) this.handle?.place(position, quaternion)
    this.sceneView.isRenderMarks = true
    this.view.events.emit('noticeUpdateReferenceCSDlg')
  }

  private followHandle(part: HandlePart): void {
    const { handle, form } = this
    if (!handle) return
    // The name of the part decides what is read from the handle: its quaternion for a turn,
    // otherwise its position.
    const isTurn = part.startsWith('rotate')
    this.update(isTurn ? turnedTo(form, handle.quaternion) : movedTo(form, handle.position))
  }

  /** The two directions never set the same axis. */
  private chooseAxes(directional: AxisName, project: AxisName): void {
    const isOther = (axis: AxisName) => axis !== directional
    const { form } = this
    // If both are asked to be the same axis, the first entry of AXES that differs from the
    // directional one is taken.
    const second = project !== directional ? project : (AXES.find(isOther) as AxisName)
    this.update({ ...settled(form), directional, project: second, rotation: new Vector3() })
  }

  private reverse(which: 'first' | 'second'): void {
    const direction = this.form[which]
    // A direction runs from p2 to p1, so swapping them turns it round. One that hasn't been picked
    // yet is left alone.
    if (direction) this.setDirection(which, { p1: direction.p2, p2: direction.p1 })
  }

  /** Turns it anew; what was typed or dragged before belonged to the old directions. */
  private setDirection(which: 'first' | 'second', direction: Direction): boolean {
    const form = { ...settled(this.form), [which]: direction, rotation: new Vector3() }
    // An unsound form is dropped before update, so the last good one stays, and the caller learns
    // of it from the result.
    if (!isSound(form)) return false
    this.update(form)
    return true
  }

  override _onMouseMove(event: PointerEvent): void {
    this.handle?.drag(event)
  }

  override _onMouseUp(): void {
    this.handle?.release()
  }

  override _onMouseDown(event: PointerEvent): void {
    // The handle is asked before the stage is looked at, so it can still be dragged when nothing
    // is left to pick. A press that grasps it is not taken as a pick as well.
    if (event.button !== 0 || this.handle?.grasp(event) || !this.stage) return
    const { selectJig } = this
    const { intersectObj: object } = selectJig.getIntersect(event)
    const { highlight, displayPointPos } = selectJig.getObjIntersect(object)
    // A displayed point wins over the spot that was hit, and the latter counts only if something
    // is highlighted. The copy keeps the form apart from the selection's own vector.
    const point = (displayPointPos ?? (highlight ? object?.point : undefined))?.clone()
    if (object && point) this.chooseReferenceFunc({ object, point }, Boolean(displayPointPos))
    selectJig.removeSelectSet()
  }

  /** Takes a pick for the stage. */
  chooseReferenceFunc(pick: MeasurePick, isPoint: boolean): void {
    const { stage, form } = this
    if (stage === 'origin') {
      this.haveOrigin = true
      // An offset left from before would carry the system away from the picked point.
      this.update({ ...form, originPos: pick.point, offset: new Vector3() })
      this.nextStage()
      return
    }
    const { position } = standingOf(form)
    // A picked point gives the direction from where the origin stands now, with its offset,
    // towards that point.
    const direction = isPoint ? { p1: pick.point, p2: position } : this.directionOf(pick)
    const which = stage === 'xDirection' ? 'first' : 'second'
    // After a failure the stage stays as it was, so the user can simply pick again.
    if (direction && this.setDirection(which, direction)) this.nextStage()
    else this.view.viewerStore.setMouseTipWarning('message.reference_nothing')
  }

  /** Along an edge to its nearer end, or out of a face. */
  private directionOf(pick: MeasurePick): Direction | undefined {
    const shape = shapeOf(this.sceneView, pick)
    if (shape.kind === 'segment') {
      // For an edge from (0, 0, 0) to (80, 0, 0) clicked at x = 60, the distances are 60 and 20,
      // so p1 is (80, 0, 0) and the direction is +x. The spread keeps the sort from reordering the
      // shape's own points.
      const [p1, p2] = [...shape.points].sort((a, b) => a.distanceTo(pick.point) - b.distanceTo(pick.point))
      return { p1, p2 }
    }
    const slope = slopeOf(this.sceneView, pick)
    // Only a slope with a normal gives a direction here; any other yields undefined, which the
    // caller answers with a warning.
    return slope && 'normal' in slope ? { p1: slope.at.clone().add(slope.normal), p2: slope.at } : undefined
  }

  /** Changes an applied system. Nothing happens to it before the change is applied. */
  initEditAxis(name: string): void {
    const value = this.store.systems.map.get(name)
    // An unknown name leaves the current work untouched, because endEdit comes after this check.
    if (!value) return
    this.endEdit()
    this.edited = value
    this.store.systems.edit(value, true)
    const { originPos, directional, project, first, second, offset, rotation, isCurrent, object } = value
    Object.assign(this, { newName: name, isCurrent, haveOrigin: true })
    this.showTools()
    // These have all their axes, though nobody has picked them.
    if (this.isCompare || this.isWorld) this.update(formAt(object.position, object.quaternion))
    else this.update({ originPos, directional, project, first, second, offset, rotation })
    this.nextStage()
  }

  private apply(): void {
    const { store, edited, form, isCurrent } = this
    const name = this.newName.trim()
    if (!this.isWhole || !name || this.haveSameName) return
    if (this.isCompare) {
      // Editing has put the compared system's name into newName, and it now tells which of the two
      // models to change.
      store.changeCompared(name === COMPARED[1] ? 1 : 0, standingOf(form))
      this.view.JigDlgManager.closeDlg(JIGID.REFERNECECS)
      return
    }
    // Deleted meanwhile, it is made anew.
    const isThere = edited && store.systems.map.get(edited.name) === edited
    void store.setReferenceCS({ ...store.createSystem(name, form), isCurrent }, isThere ? edited : undefined)
    // Cleared before begin, whose endEdit would otherwise call systems.edit on the system that has
    // just been handed over.
    this.edited = undefined
    this.begin()
  }

  private endEdit(): void {
    // May be called when nothing is being edited, as begin, initEditAxis and clearJig do without
    // checking.
    if (this.edited) this.store.systems.edit(this.edited, false)
    this.edited = undefined
  }

  override clearJig(): void {
    this.endEdit()
    this.handle?.dispose()
    if (this.preview) discard(this.sceneView, this.preview)
    // Lets showTools make both anew, and a second call of clearJig finds nothing left to dispose
    // of.
    this.handle = this.preview = undefined
    this.selectJig.removeHover()
    this.selectJig.removeSelectSet()
    this.view.viewerStore.setMouseTip()
  }

  override destroyJig(): void {
    this.clearJig()
  }
}
