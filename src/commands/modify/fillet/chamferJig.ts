/*
 * Asks for the corner to be rounded or cut off, shows it while the pointer moves and hands the
 * result on. An update turns the pointer position into a pick and the picks into a corner, which
 * is kept in found; the preview, the hint and the check before the next step all work from it.
 * Keywords fill a queue of questions, and while one is open, input answers it and picking waits.
 * The values live in the shared ChamferStorage. The result leaves through end, or through submit
 * when several corners are made in a row.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { turnText } from '#common/numbers/numberForms.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { boxesMeet, type DbEntity } from '#database/core/objects/entity.ts'
import { boxOfRect } from '#database/core/objects/geoSelect.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import type { ChamferItem } from '#database/entities/base/fillet.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import { yesNoKeywords } from '../../framework/switchMode.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'
import { entitiesIn } from '../../snap/candidates.ts'
import { type ChamferSettings, ChamferStorage } from './chamferStorage.ts'
import {
  changesAnything,
  type CornerData,
  type CornerKind,
  type CornerPick,
  hasCorners,
  joinCorners,
  joinPicks,
} from './corner.ts'

/**
 * The settings that are typed as numbers; trim is a yes or no and has its own question in askTrim.
 */
type Setting = Exclude<keyof ChamferSettings, 'trim'>

/**
 * The cast to this type is unchecked, so whatever isCandidate lets through must have the method.
 */
type Special = DbEntity & { getChamferPreviewEntity(): ChamferItem[] }

const FADED = '#808080'

/** The curves that meet. */
const FIRST = 0
const SECOND = 1

/** Rounds or cuts off the corner between two picked curves, or all corners of an outline. */
export class ChamferJig extends BaseJig<CornerData> {
  /** What is being typed, one after the other. */
  private questions: Setting[] = []
  isPolylineMode = false
  multiple = false
  private first?: CornerPick
  /**
   * The corner at the last pointer position that onUpdate handled. canMoveToNextStage judges it
   * and onStopStage passes it on.
   */
  private found?: CornerData
  private message = ''
  /**
   * Keyed by the attrs object and not by the entity, so an entity whose attrs are replaced gets
   * new items. A change inside the same attrs object would go unnoticed.
   */
  private readonly items = new WeakMap<object, ChamferItem[]>()

  private get kind(): CornerKind {
    return this.attrs.kind
  }
  /**
   * Looked up on each use, because reset puts another object in place of the shared one and a kept
   * reference would go on showing the old values.
   */
  private get settings(): ChamferStorage {
    return ChamferStorage.instance
  }

  override onPrepare(): void {
    this.settings.reset()
    this.multiple = this.attrs.multiple ?? false
    this.drawing.selectSet.reset()
  }

  // ----- prompts -----

  override onStartStage(stage: number): void {
    // The prompt is built from the state alone. An open question comes before the mode and the
    // stage, so a value can be asked for in the middle of picking.
    const [question] = this.questions
    this.startPos = undefined
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: !question })
    this.setCursor('rect')
    if (question) {
      this.setMessage(this.text('cmd.specify.A', { A: `cmd.chamfer.${question}` }), [], this.shownValue(question))
      return
    }
    const values = { radius: this.settings.filletRadius, A: '[]' }
    // At the second pick only the value keywords are offered; the mode, trimming and repetition
    // are switched at the other prompts.
    if (this.isPolylineMode) this.setMessage(this.text('cmd.chamfer.selectPolyline', values), this.keywords0)
    else if (stage === SECOND) this.setMessage(this.text('cmd.chamfer.selectSecond', values), this.valueKeywords)
    else this.setMessage(`${this.text('cmd.chamfer.selectFirst', values)} ${this.currentValues}`, this.keywords0)
  }

  /**
   * Whether firstChamferAngle is set decides which pair is shown, the same test by which optionsOf
   * chooses the method. With the first-time values an English chamfer prompt ends in (first
   * distance 20, second distance 20).
   */
  private get currentValues(): string {
    const { settings, kind } = this
    const shown: Setting[] =
      kind === 'fillet'
        ? ['filletRadius']
        : settings.firstChamferAngle === undefined
          ? ['firstChamferDistance', 'secondChamferDistance']
          : ['firstChamferAngleDistance', 'firstChamferAngle']
    return `(${shown.map((key) => `${this.text(`cmd.chamfer.${key}`)} ${this.shownValue(key)}`).join(', ')})`
  }

  private shownValue(key: Setting): string {
    // A value that is not set shows as 0. The angle is stored in radians, so it goes through
    // degrees before turnText writes it for the drawing.
    const value = this.settings[key] ?? 0
    return key === 'firstChamferAngle' ? turnText(toDegree(value), this.drawing.systemVariable) : String(value)
  }

  /**
   * The questions are asked in the order given here: D asks for both distances, A for the length
   * and then the angle. The angle method holds only once the angle itself has been answered.
   */
  private get valueKeywords(): Keyword[] {
    const ask = (intlId: string, abbreviation: string, ...questions: Setting[]): Keyword => ({
      intlId,
      abbreviation,
      handle: () => {
        this.questions = questions
        this.resetStage()
      },
    })
    return this.kind === 'fillet'
      ? [ask('cmd.chamfer.radius', 'R', 'filletRadius')]
      : [
          ask('cmd.chamfer.distance', 'D', 'firstChamferDistance', 'secondChamferDistance'),
          ask('cmd.chamfer.angle', 'A', 'firstChamferAngleDistance', 'firstChamferAngle'),
        ]
  }

  private get keywords0(): Keyword[] {
    const turn = (key: 'isPolylineMode' | 'multiple') => () => {
      this[key] = !this[key]
      this.resetStage()
    }
    // What is on offers its opposite, so that the prompt tells it.
    return [
      this.isPolylineMode
        ? { intlId: 'cmd.chamfer.twoObjects', abbreviation: 'O', handle: turn('isPolylineMode') }
        : { intlId: 'cmd.chamfer.polyline', abbreviation: 'P', handle: turn('isPolylineMode') },
      ...this.valueKeywords,
      { intlId: 'cmd.chamfer.trim', abbreviation: 'T', handle: () => this.askTrim() },
      this.multiple
        ? { intlId: 'cmd.clone.single', abbreviation: 'S', handle: turn('multiple') }
        : { intlId: 'cmd.chamfer.multiple', abbreviation: 'M', handle: turn('multiple') },
    ]
  }

  /**
   * Takes the place of the prompt without using the queue, since the answer is not a number. The
   * choice is saved at once.
   */
  private askTrim(): void {
    const choose = (trim: boolean) => {
      this.settings.trim = trim
      this.settings.save()
      this.resetStage()
    }
    this.setMessage(this.text('cmd.chamfer.trimAsk', { A: '[]' }), yesNoKeywords(choose, this.settings.trim))
  }

  /**
   * Angles count as degrees here whatever unit the drawing uses, and takeAnswer turns them into
   * radians. PI/4 typed in a drawing with radians therefore means 45.
   */
  private answerTo(question: Setting): number | undefined {
    if (question === 'firstChamferAngle') return this.acquireAngle()?.amount
    this.acquireNumber({ clearInput: false })
    return this.values.typed?.number
  }
  /** An empty answer keeps the value. */
  private takeAnswer(question: Setting): void {
    const value = this.answerTo(question)
    // Written as a negated comparison so that NaN is refused along with negative numbers. A
    // refused answer leaves the question in the queue: after -5 the next input answers the same
    // question.
    if (value === undefined || !(value >= 0)) {
      this.setHint(this.text('noun.inputErr'))
      return
    }
    this.settings[question] = question === 'firstChamferAngle' ? toRadian(value) : value
    // Two distances take the place of a length with an angle.
    if (question === 'firstChamferDistance') this.settings.firstChamferAngle = undefined
    // Saved after each answer, so breaking off between two questions keeps the first one.
    this.settings.save()
    this.questions.shift()
    this.resetStage()
  }

  // ----- what lies under the pointer -----

  private itemsOf(entity: DbEntity): ChamferItem[] {
    let items = this.items.get(entity.attrs)
    if (!items) this.items.set(entity.attrs, (items = (entity as Special).getChamferPreviewEntity()))
    return items
  }

  private isCandidate(entity: DbEntity): boolean {
    const isCurve = isDbCurve(entity) || entity.isSpecialCmd('CHAMFER')
    return isCurve && entity.selectable && entity.editable && !entity.locked
  }

  /** The first one in the draw order. */
  selectMostSuitableEntity(pos: Point): CornerPick | undefined {
    // The same pick area serves twice: as a box for quickly sorting out what is far away, and as a
    // rectangle for the exact test.
    const rect = this.view.getSelectRect(pos, this.view.getTransformInActiveViewport())
    const box = boxOfRect(rect)
    const near = entitiesIn(this.drawing, box).filter((entity) => this.isCandidate(entity))
    for (const entity of [...near].sort((a, b) => a.order - b.order)) {
      // Parts marked as unbounded go to the exact test without being asked for a box. The subType
      // check looks at the part and not at the entity it belongs to.
      const item = this.itemsOf(entity).find(
        ({ entity: part }) =>
          (part.isUnbounded || boxesMeet(part.bbox(), box)) &&
          (this.attrs.subType !== 'line' || part.typeName === ObjectNameEnum.Line) &&
          part.isIntersectedWith(rect),
      )
      // The pick moves onto the curve if a nearest point is found, otherwise it stays at the
      // pointer. If no part of this entity is hit, the next one in the draw order gets its turn.
      if (item) return { item, pos: item.entity.getNearest(pos, rect.width)?.snapPos ?? pos }
    }
    return undefined
  }

  /**
   * Here the entity is picked as a whole, and only one that can work out its own corners
   * qualifies.
   */
  selectMostSuitablePolyline(pos: Point): DbEntity | undefined {
    const select = this.view.getSelectUtil().setFilterFunction((e) => this.isCandidate(e) && hasCorners(e))
    return select.getEntityByPos(pos)
  }

  private find(pos: Point, stage: number): CornerData | undefined {
    const { kind, settings, first, view } = this
    if (this.isPolylineMode) {
      const polyline = this.selectMostSuitablePolyline(pos)
      return polyline && joinCorners(polyline, kind, settings)
    }
    const pick = this.selectMostSuitableEntity(pos)
    this.setPreviewEntity('hover', pick && { ...recordOf(pick.item.entity), color: DEFAULT_COLOR.selectColor })
    // During the first stage the pick follows the pointer and no corner is given. Afterwards
    // this.first stays as it is and is joined with whatever lies under the pointer.
    if (stage === FIRST) this.first = pick
    else if (first && pick) return joinPicks([first, pick], kind, settings, view.viewBbox)
    return undefined
  }

  override onUpdate(stage: number): void {
    // With a question open, the update only reads the input and leaves found as it was.
    if (this.questions[0]) {
      this.answerTo(this.questions[0])
      return
    }
    const pos = this.acquirePoint()?.point
    if (!pos) return
    this.found = this.find(pos, stage)
    this.updateMessage(this.found)
    this.showCorner(this.found)
  }

  /** The curves fade behind what they become. */
  private showCorner(found?: CornerData): void {
    const { createEnts = [], updateEnts = [], destroyEnts = [] } = found?.result ?? {}
    // An index counts the owners from 1, so 2 means owners[1]. Without a corner both lists are
    // empty and the preview gets an empty list.
    const changed = [...updateEnts, ...destroyEnts].flatMap(({ index }) => found?.owners[index - 1] ?? [])
    const faded = changed.map((entity) => ({ ...recordOf(entity), color: FADED, lineType: 'Continuous' }))
    const results = [...updateEnts, ...createEnts].map(
      ({ ent }) => ({ ...ent, lineType: 'Continuous' }) as PreviewRecord,
    )
    this.setPreviewEntities('corner', [...faded, ...results])
  }

  /** Why there is no corner here. */
  private updateMessage(found?: CornerData): void {
    const { isFilletRadiusInCorrect, isFilletRadiusTooBig } = found?.result ?? {}
    const radius = this.settings.filletRadius
    let message = ''
    // Both flags lead to one text for a chamfer, while a fillet tells them apart.
    if (this.kind === 'chamfer') {
      if (isFilletRadiusInCorrect || isFilletRadiusTooBig) message = this.text('cmd.chamfer.tooLong')
    } else if (isFilletRadiusInCorrect)
      message = this.text('cmd.chamfer.thereIsNoValidFilletWithARadiusOfX', { radius })
    else if (isFilletRadiusTooBig) message = this.text('cmd.chamfer.theFilletRadiusIsTooBig')
    // As long as the text stays the same the hint is not touched, so one set by takeAnswer is not
    // wiped here.
    if (message === this.message) return
    this.message = message
    if (message) this.setHint(message)
    else this.clearHint()
  }

  // ----- steps -----

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const [question] = this.questions
    // An answer never moves the stage on. Enter always goes to takeAnswer, other sources only if
    // the input can be read.
    if (question) {
      if (source === 'enter' || this.answerTo(question) !== undefined) this.takeAnswer(question)
      return false
    }
    if (source !== 'click') return false
    if (stage === FIRST && !this.isPolylineMode) return this.first !== undefined
    // A corner that changes nothing, such as one with too large a radius, does not count as a
    // step. The user stays at this pick and can change the value or try another curve.
    return this.found !== undefined && changesAnything(this.found)
  }

  override onStopStage(stage: number): void {
    if (stage === FIRST && !this.isPolylineMode) {
      // The cast holds because canMoveToNextStage lets the first stage pass only with a pick.
      const { item } = this.first as CornerPick
      this.setPreviewEntity('first', { ...recordOf(item.entity), color: DEFAULT_COLOR.selectColor })
      return
    }
    if (!this.multiple) {
      this.end(this.found)
      return
    }
    // Passes this corner on without ending the jig, then starts over at the first pick. The
    // polyline mode and the typed values stay as they are.
    void this.submit(this.found)
    for (const name of ['first', 'hover']) this.setPreviewEntity(name)
    this.resetStage(FIRST)
  }

  override onEnterEmpty(): void {
    // With a question open, Enter is an answer and is handled in canMoveToNextStage. Otherwise the
    // jig ends without a corner, and those already submitted stay.
    if (!this.questions.length) this.end()
  }
}

/**
 * Spreads the attributes into a new object, so callers can set a preview color without changing
 * the entity.
 */
const recordOf = ({ typeName, attrs }: DbEntity): PreviewRecord => ({ ...attrs, typeName })
