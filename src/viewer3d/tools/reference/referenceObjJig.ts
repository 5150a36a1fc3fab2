import { Vector3 } from 'three'
import { isPlace } from '../../model/limits.ts'
import type { ModelObject } from '../../model/meshData.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import { createSpritePoint, type PointSprite } from '../../viewer/pointSprite.ts'
import type { MeasurePick } from '../measuring/picks.ts'
import { type Construction, constructions } from './constructions.ts'
import { createObject, placeObject, REFERENCE, type ReferenceForm, type ReferenceType } from './forms.ts'
import { discard } from './keptObjects.ts'
import type { ReferenceObject } from './referenceObjStore.ts'

/** What the panel sends. */
export interface ReferenceMessages {
  referenceType: ReferenceType
  /** The way to build it. */
  oprationId: string
  objName: string
  offset: Vector3
  /** Degrees. */
  rotate: Vector3
  /** The name of an object that is to be changed. */
  edit: string
  /** Keeps what is shown. */
  apply: true
  /** Gives it up. */
  cancel: true
}

/** Pixels. */
const REACH = 12

const prefixes = { 1: 'WPoint_', 2: 'WAxis_', 3: 'WPlane_' } as const

/** Builds reference points, axes and planes from what is picked. */
export class ReferenceObjJig extends BaseJig {
  private referenceType: ReferenceType = REFERENCE.POINT
  private oprationId = '0'
  private objName = ''
  private picks: MeasurePick[] = []
  /** Marks of picked points. */
  private marks: PointSprite[] = []
  /** What is being built, and how it looks. */
  private form?: ReferenceForm
  private preview?: ModelObject
  /** What is being changed; it stays as it is until the change is applied. */
  private edited?: ReferenceObject
  /** The points among which the pointer chooses, and of which object they are. */
  private choices: PointSprite[] = []
  private chosenFrom?: ModelObject

  private get kept() {
    return this.view.referenceObjStore.objects
  }

  private get construction(): Construction {
    return constructions[this.referenceType][Number(this.oprationId)]
  }

  private get haveSameName(): boolean {
    const known = this.kept.map.get(this.objName.trim())
    return Boolean(known) && known !== this.edited
  }

  override prepare(): void {
    if (!this.sceneView.measureDataLoaded) this.view.events.emit('loadMeasureData')
    this.begin()
  }

  override getAttr() {
    const { referenceType, oprationId, objName, form, edited, haveSameName } = this
    return {
      ...{ referenceType, oprationId, objName, haveSameName, haveCreated: Boolean(form), isModify: Boolean(edited) },
      modes: constructions[referenceType].length,
      offset: form?.offset,
      rotate: form?.rotation,
    }
  }

  override updateAttr(attr: Partial<ReferenceMessages>): void {
    const { referenceType, oprationId, objName, offset, rotate, edit } = attr
    if (referenceType && referenceType !== this.referenceType) {
      this.cancel()
      Object.assign(this, { referenceType, oprationId: '0' })
      this.begin()
    }
    if (oprationId) this.initSelectAndTip(oprationId)
    if (objName !== undefined) this.objName = objName
    if (offset || rotate) this.setCurObjMatrix(offset, rotate)
    if (edit) this.initEdit(edit)
    if (attr.apply) this.applyCurrentObj()
    if (attr.cancel) {
      this.cancel()
      this.begin()
    }
  }

  /** Another way to build it; what is there stays until something else is built. */
  initSelectAndTip(oprationId: string): void {
    if (!constructions[this.referenceType][Number(oprationId)]) return
    this.oprationId = oprationId
    this.clearPicks()
    this.nextStep()
  }

  private begin(): void {
    this.objName = this.newName()
    this.clearPicks()
    this.nextStep()
  }

  private newName(): string {
    const { map } = this.kept
    const prefix = prefixes[this.referenceType]
    let count = [...map.values()].filter(({ referenceType }) => referenceType === this.referenceType).length
    while (map.has(prefix + count)) count++
    return prefix + count
  }

  override takePointer(): void {
    const { kinds, tip } = this.construction.steps[this.picks.length]
    this.selectJig.selectType = kinds
    this.view.viewerStore.setMouseTip(tip)
  }

  /** Asks for the next pick. */
  private nextStep(warning?: string): void {
    this.takePointer()
    this.view.viewerStore.setMouseTipWarning(warning)
  }

  override _onMouseMove(): void {
    this.showChoices(this.selectJig.hoverObj)
  }

  /** They stay until another object has some: the middle of a circle doesn't lie on it. */
  private showChoices(object?: ModelObject): void {
    if (!object || object === this.chosenFrom) return
    const points = this.construction.choices?.(this.sceneView, { object, point: new Vector3() })
    if (!points?.length) return
    this.clearChoices()
    this.chosenFrom = object
    for (const point of points) this.choices.push(createSpritePoint(this.sceneView, point, 'hover'))
  }

  private clearChoices(): void {
    this.chosenFrom = undefined
    for (const mark of this.choices.splice(0)) discard(this.sceneView, mark)
  }

  /** Of the points that are shown the one under the pointer. */
  private choiceAt(event: PointerEvent): Vector3 | undefined {
    const { camera, width, height } = this.sceneView
    const mouse = this.selectJig.getMousePos(event)
    let best: { point: Vector3; distance: number } | undefined
    for (const { position: point } of this.choices) {
      const { x, y } = point.clone().project(camera)
      const distance = Math.hypot(((x - mouse.x) * width) / 2, ((y - mouse.y) * height) / 2)
      if (distance < (best?.distance ?? REACH)) best = { point, distance }
    }
    return best?.point.clone()
  }

  override _onMouseDown(event: PointerEvent): void {
    if (event.button !== 0) return
    const { selectJig, sceneView, construction, chosenFrom } = this
    const choice = this.choiceAt(event)
    if (choice && chosenFrom) {
      this.chooseReferenceFunc({ object: chosenFrom, point: choice })
      return
    }
    const { intersectObj: object } = selectJig.getIntersect(event)
    const { highlight, displayPointPos } = selectJig.getObjIntersect(object)
    const point = (displayPointPos ?? (highlight ? object?.point : undefined))?.clone()
    if (!object || !point) return
    if (displayPointPos) this.marks.push(createSpritePoint(sceneView, point, 'click'))
    const [first = point] = construction.choices?.(sceneView, { object, point }) ?? []
    this.chooseReferenceFunc({ object, point: first })
  }

  /** Takes a pick. After the last one there is something to see. */
  chooseReferenceFunc(pick: MeasurePick): void {
    const { construction, picks, sceneView } = this
    picks.push(pick)
    if (picks.length < construction.steps.length) {
      this.nextStep()
      return
    }
    const originPoints = construction.build(sceneView, picks)
    const model = this.view.referenceObjStore.modelOf(picks[0].object.solidId)
    this.clearPicks()
    this.nextStep(originPoints ? undefined : 'message.reference_nothing')
    if (!originPoints) return
    const { referenceType, oprationId: passType } = this
    const [offset, rotation] = [new Vector3(), new Vector3()]
    this.show({ referenceType, passType, originPoints, offset, rotation, model })
  }

  private show(form?: ReferenceForm): void {
    if (this.preview) discard(this.sceneView, this.preview)
    this.form = form
    this.preview = form && createObject(form, 'click')
    // One wants to see where a plane runs through the model.
    if (form?.referenceType === REFERENCE.PLANE) this.sceneView.addToScene(this.preview as ModelObject)
    else if (this.preview) this.sceneView.addMark(this.preview)
    this.view.events.emit('noticeUpdateReferenceObjDlg')
  }

  /** Moves and turns what is being built. */
  setCurObjMatrix(offset?: Vector3, rotation?: Vector3): void {
    const { form, preview } = this
    const isSound = [offset, rotation].every((vector) => !vector || isPlace(vector.toArray()))
    if (!form || !preview || !isSound) return
    if (offset) form.offset = offset.clone()
    if (rotation) form.rotation = rotation.clone()
    placeObject(preview, form)
    this.sceneView.isRender = true
  }

  /** Changes an applied object. Nothing happens to it before the change is applied. */
  initEdit(name: string): void {
    const value = this.kept.map.get(name)
    if (!value) return
    this.cancel()
    const { referenceType, passType, originPoints, offset, rotation, model } = value
    this.edited = value
    this.kept.edit(value, true)
    Object.assign(this, { referenceType, objName: name })
    this.initSelectAndTip(passType)
    this.show({ referenceType, passType, originPoints, offset: offset.clone(), rotation: rotation.clone(), model })
  }

  applyCurrentObj(): void {
    const { form, edited } = this
    const objName = this.objName.trim()
    if (!form || !objName || this.haveSameName) return
    // Deleted meanwhile, it is made anew.
    const isThere = edited && this.kept.map.get(edited.name) === edited
    void this.kept.set(this.view.referenceObjStore.createApplied(objName, form), isThere ? edited : undefined)
    this.edited = undefined
    this.cancel()
    this.begin()
  }

  /** Gives up what is being built; what was edited is seen again as it was. */
  private cancel(): void {
    this.clearPicks()
    if (this.edited) this.kept.edit(this.edited, false)
    this.edited = undefined
    this.show()
  }

  private clearPicks(): void {
    this.picks = []
    for (const mark of this.marks.splice(0)) discard(this.sceneView, mark)
    this.clearChoices()
    this.selectJig.removeSelectSet()
  }

  override clearJig(): void {
    this.cancel()
    this.selectJig.removeHover()
    this.view.viewerStore.setMouseTip()
  }

  override destroyJig(): void {
    this.clearJig()
  }
}
