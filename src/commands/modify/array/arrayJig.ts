/*
 * Leads the user from a selection to a finished array. After the selection, one stage settles the
 * kind and the centre or path, and a second one shows a preview that grips and options change
 * until Enter ends the command. The second stage is entered again for each question: `ask` sets
 * the question, `onStartAct` shows its prompt, `follow` puts the answer into the preview, and
 * `onStopAct` goes on to the next question or back to the options. The attributes of the preview
 * are the only record of the shape, so what is seen is what gets stored.
 */
import { readAngle, turnText } from '#common/numbers/numberForms.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import type { DbPathArray } from '#database/entities/array/pathArray.ts'
import { type DbCurve, isDbCurve } from '#database/entities/base/curve.ts'
import type { Point } from '#geometry/base/types.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import { BaseSelectThenActJig } from '../../framework/stages/selectThenActJig.ts'
import { yesNoKeywords } from '../../framework/switchMode.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'
import { getDataArrayFromModels } from './dataArray.ts'
import { type Choice, isChoice, isQuestion, type Option, type Question } from './questions.ts'
import { type ArrayType, optionsOf, pathAttrs, type PathContext, polarAttrs, rectAttrs, typeNames } from './shapes.ts'

export interface ArrayData {
  models: DbEntity[]
  type: ArrayType
  /** One entity that stays an array; otherwise its items become entities. */
  associate: boolean
  attrs: EntityAttrs
}

/**
 * The stages that follow the selection. SHAPE is both the list of options and any open question;
 * which of them depends on `question`.
 */
const PLACE = 1
const SHAPE = 2

/**
 * Anything but a stored N counts as yes, also when nothing was ever answered.
 */
const answered = (key: string): boolean => lastUsed.get<string>(`Array${key}`, 'Y') === 'Y'

/** Lays the selection out in rows, round a centre or along a path. The result is seen, and shaped by grips and options. */
export class ArrayJig extends BaseSelectThenActJig<ArrayData> {
  readonly operation = 'array'
  private type?: ArrayType
  private associate = answered('AS')
  private question?: Question | Choice
  /** As they were before the present question. */
  private before?: EntityAttrs
  private path?: DbCurve
  /**
   * Kept so that `cleanup` can undo the opacity that `show` gives the sources, whichever way the
   * command ends.
   */
  private hidden: DbEntity[] = []

  override onInitialized({ subType }: this['attrs']): void {
    // An unknown subType leaves the kind open, and the user is asked for it.
    if (subType && subType in typeNames) this.type = subType as ArrayType
  }

  // ----- prompts -----

  override onStartAct(stage: number): void {
    if (stage === PLACE) this.askPlace()
    else if (this.question) this.showQuestion(this.question)
    else {
      this.setUserInputControls({ DrawAcquireInputLine: false })
      this.setMessage(`${this.text('cmd.array.shape')} []`, this.optionKeywords)
    }
  }

  private askPlace(): void {
    const { type, drawing } = this
    if (!type) {
      this.setUserInputControls({ ReserveMessageOnly: true })
      const choose = (value: ArrayType) => {
        this.type = value
        // Enters the same stage again, now with a known kind, so that `askPlace` goes on to its
        // centre, path or preview.
        this.resetStage(PLACE)
      }
      this.setMessage(`${this.text('cmd.array.type')} []`, [
        { intlId: 'cmd.array.rect', abbreviation: 'R', value: 'rect', handle: choose, isDefault: true },
        { intlId: 'cmd.array.polar', abbreviation: 'PO', value: 'polar', handle: choose },
        { intlId: 'cmd.array.path', abbreviation: 'PA', value: 'path', handle: choose },
      ])
      return
    }
    if (type === 'polar') {
      this.setMessage(this.text('cmd.specify.A', { A: 'cmd.array.centerOf' }))
      return
    }
    if (type === 'rect') {
      // Rows and columns need no place, so the preview appears at once and this stage is skipped.
      this.show(rectAttrs(this.selected, this.view.coordinate.currentRotate, this.viewStep))
      this.resetStage(SHAPE)
      return
    }
    this.setCursor('rect')
    this.setUserInputControls({ ReserveMessageOnly: true })
    this.setMessage(this.text('cmd.array.selectPath'))
    // The sources are no candidates, since they are destroyed at the end, and neither are
    // unbounded curves, which have no length to divide.
    const own = new Set(this.selected)
    const isPath = (entity: DbEntity) => isDbCurve(entity) && !entity.isUnbounded && !own.has(entity)
    const candidates = drawing.activeEntities.filter(isPath)
    void this.acquireSelectionSet([], candidates, { onlySelectByClick: true, maxSelectionCount: 1, isReset: true })
  }

  private showQuestion(question: Question | Choice): void {
    if (isChoice(question)) {
      const { key, take, prompt } = question
      const answer = (value: boolean) => {
        // Stored when the question is answered, so the answer is proposed next time even if this
        // command is cancelled.
        lastUsed.set(`Array${key}`, value ? 'Y' : 'N')
        this.change(take(value))
        this.ask(undefined)
      }
      this.setUserInputControls({ ReserveMessageOnly: true })
      this.setMessage(`${prompt} []`, yesNoKeywords(answer, answered(key)))
      return
    }
    // Lengths and points can be shown with the pointer; numbers and texts can only be typed, so
    // the line to the pointer is off.
    const isPointed = question.kind === 'length' || question.kind === 'point'
    this.setUserInputControls({ DrawAcquireInputLine: isPointed, HideDynamicInputInfo: !isPointed })
    this.setMessage(question.prompt, [], question.shown)
  }

  private get optionKeywords(): Keyword[] {
    const associative: Option = {
      intlId: 'cmd.array.associative',
      letters: 'AS',
      ask: () => ({
        key: 'AS',
        prompt: this.text('cmd.array.createAnAssociativeArray'),
        // Association is no attribute of the array. It is kept in the jig, and the empty result
        // leaves the preview as it is.
        take: (associate: boolean) => {
          this.associate = associate
          return {}
        },
      }),
    }
    // Built anew at each prompt, because the options hold the attributes of that moment in their
    // proposals and calculations.
    return [associative, ...optionsOf(this.type as ArrayType, this.context)].map(({ intlId, letters, ask }) => ({
      intlId,
      abbreviation: letters,
      handle: () => {
        const asked = ask()
        if (isChoice(asked) || isQuestion(asked)) this.ask(asked)
        else {
          this.change(asked)
          // Shows the options again, since the change can alter them: after Divide, for example,
          // Measure takes its place.
          this.resetStage()
        }
      },
    }))
  }

  /**
   * A snapshot for the options of one prompt. `path` is set only for an array along a path, so the
   * other kinds must not read it.
   */
  private get context(): PathContext {
    const { drawing, path } = this
    const { angleUnits } = drawing.systemVariable
    return {
      attrs: this.shown,
      path: path as DbCurve,
      text: (id, values) => this.text(id, values),
      showLength: (length) => drawing.getLinearUnitStr(length),
      showAngle: (degrees) => turnText(degrees, { angleUnits }),
      readAngle: (text) => readAngle(text, { angleUnits }),
      dataFrom: (base) => ({ dataArray: getDataArrayFromModels(this.selected, base, drawing) }),
    }
  }

  // ----- the array that is seen -----

  /** Where nothing has a size, a part of what is seen counts. */
  private get viewStep(): number {
    // A view 800 wide gives a step of 40.
    const { minX, maxX } = this.view.viewBbox
    return (maxX - minX) / 20
  }
  private get shown(): EntityAttrs {
    // The ids belong to the preview. Left in, they would get into the record of the new array.
    const { id: _id, cid: _cid, ...attrs } = this.acquireGripPointPreview?.attrs ?? {}
    return attrs
  }

  private show(attrs: EntityAttrs): void {
    const { drawing, selected, type, view } = this
    // Empties the selection, so a path has to be read from it before this method is called.
    drawing.selectSet.reset()
    const dataArray = getDataArrayFromModels(selected, attrs.base, drawing, attrs.rotate)
    const answers = type === 'polar' ? { rotateItems: answered('ROT') } : { alignItem: answered('Align') }
    // The first item takes the place of the sources.
    this.hidden = selected
    view.onSetModelRenderOpacity(selected, 100)
    this.acquireGripPointPreview = drawing.createPreviewEntity(typeNames[type as ArrayType], {
      ...attrs,
      ...(type !== 'rect' && answers),
      dataArray,
      parent_id: drawing.id,
    })
  }

  private change(changes: EntityAttrs): void {
    const preview = this.acquireGripPointPreview
    if (!preview) return
    // Merges the changes into all present attributes, because the whole set is replaced; the grips
    // are then refreshed to fit the new shape.
    preview.replaceAttrs({ ...preview.attrs, ...changes })
    this.gripPreview.refresh()
  }

  private ask(question: Question | Choice | undefined): void {
    this.question = question
    // Taken anew for each question. Esc at the row spacing that follows a number of rows therefore
    // undoes only the spacing and keeps the number.
    this.before = this.shown
    this.startPos = undefined
    this.resetStage(SHAPE)
  }

  // ----- steps -----

  override onUpdate(stage: number, source?: StepSource): void {
    if (stage === PLACE && this.type === 'polar') this.acquirePoint()
    if (stage !== SHAPE) return
    const { question } = this
    if (!question) this.acquireGripPoint()
    else if (!isChoice(question)) this.follow(question, source)
  }

  /** Numbers are taken while they are typed, lengths while the pointer moves. */
  private follow(question: Question, source?: StepSource): void {
    const answer = this.answerTo(question, source)
    const changes = answer === undefined ? undefined : question.take(answer)
    // `canMoveToNextStage` reads this, so an answer that can't be used keeps the question open
    // while the preview stays at the last usable one.
    this.isAnswered = changes !== undefined
    if (changes) this.change(changes)
    else if (source === 'enter') this.setHint(this.text('noun.inputErr'))
  }
  private isAnswered = false

  private answerTo({ kind, from }: Question, source?: StepSource): unknown {
    if (kind === 'length') return this.acquireDistance(from)?.distance
    // The input is read at every keystroke, so it must not be cleared.
    if (kind === 'number') return this.acquireNumber({ clearInput: false })
    if (kind === 'text') return this.acquireString(false, true)
    const point = this.acquirePoint()?.point
    // The point is followed on every update but counts only once it is confirmed, so the sources
    // don't jump along with the pointer.
    return source === 'click' || source === 'enter' ? point : undefined
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SHAPE && this.question) return this.isAnswered
    if (stage === PLACE) {
      // Enter without a selected path stays in this stage, as there is nothing to lay the items
      // along.
      if (this.type === 'path') return this.drawing.selectSet.getSelectNum() > 0
      return this.type === 'polar' && this.lastPos !== undefined
    }
    return super.canMoveToNextStage(stage, source)
  }

  override onStopAct(stage: number): void {
    if (stage === PLACE) this.place()
    else if (this.question && !isChoice(this.question)) this.ask(this.question.next?.(this.shown))
  }

  private place(): void {
    const { selected, drawing } = this
    if (this.type === 'polar') this.show(polarAttrs(selected, this.acquirePoint()?.point as Point))
    else {
      const [path] = drawing.selectSet.data as DbCurve[]
      if (!path) return
      this.path = path
      this.show(pathAttrs(selected, path, this.viewStep))
    }
  }

  /** Takes the array as it is seen. */
  override onEnterEmpty(source?: StepSource): void {
    const { currentStage, question, type } = this
    if (currentStage !== SHAPE) super.onEnterEmpty(source)
    else if (!question && !this.gripPreview.isEditing) {
      const { selected: models, associate, shown: attrs } = this
      this.end({ models, type: type as ArrayType, associate, attrs })
    } else if (question && !isChoice(question) && question.kind === 'point') {
      // The path goes through the place where the sources stand beside its end.
      this.change(question.take((this.acquireGripPointPreview as DbPathArray).attrs.base) ?? {})
      this.ask(undefined)
    } else super.onEnterEmpty(source)
  }

  /** Leaves the question, and what it changed is as before. */
  override onEsc(): void {
    if (!this.question) {
      this.cancel()
      return
    }
    // Merged over the preview, so values that were tried out while typing are replaced by the
    // earlier ones.
    if (this.before) this.change(this.before)
    this.ask(undefined)
  }

  override cleanup(): void {
    if (this.hidden.length) this.view.onSetModelRenderOpacity(this.hidden, 0)
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}
