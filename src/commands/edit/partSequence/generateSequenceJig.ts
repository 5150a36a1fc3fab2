/*
 * Lets the user place a part number in two stages, first the point on the part and then the turn
 * of the leader, with a preview during the second. At either stage a keyword can interrupt to ask
 * for the number or the text height; the stage is then restarted, first as a question and
 * afterwards as itself. The record for the command is rebuilt on each update of the second stage,
 * and without one the jig can't finish.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { EntityAttrs } from '#database/core/objects/entity.ts'
import { isDbMechanicalSequence } from '#database/entities/partSequence/partSequence.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { defaultTextHeight, keepTextHeight } from '../../draw/multiText/editing.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'

export interface SequenceData {
  /** The record of the new number. */
  data: EntityAttrs
}

type Question = 'number' | 'height'

/** One more than the highest number in the drawing. */
export function nextNumber(drawing: DbDrawing): number {
  const used = drawing.getModelsByTypeName(ObjectNameEnum.PartSequence).filter(isDbMechanicalSequence)
  // Gaps aren't filled: 1 and 5 in use give 6. The 0 makes an empty drawing start at 1.
  return Math.max(0, ...used.flatMap(({ customedProps }) => customedProps.sequences)) + 1
}

const PART = 0
const TURN = 1

/** Numbers a part of an assembly: a point on the part, and the turn of the leader that ends at the number. */
export class GenerateSequenceJig extends BaseJig<SequenceData> {
  private number = nextNumber(this.drawing)
  private height = defaultTextHeight(this.drawing)
  /** What is typed before the next point. */
  private question?: Question

  override onPrepare(): void {
    // One past the last stage, so the turn is still asked for.
    this.maxStage = TURN + 1
  }

  override onStartStage(stage: number): void {
    const { question } = this
    if (question) {
      this.setUserInputControls({ HideDynamicInputInfo: true, DrawAcquireInputLine: false })
      this.setIsUseSnapControls(false)
      // The question is also the name of the field that holds the current value, which is offered
      // here as the default.
      this.setMessage(this.text(`cmd.generateSequence.${question}`), [], this[question])
      return
    }
    const message = stage === PART ? 'cmd.generateSequence.part' : 'cmd.generateSequence.turn'
    const ask = (next: Question): Keyword => ({
      intlId: `cmd.generateSequence.${next}.option`,
      abbreviation: next === 'number' ? 'N' : 'H',
      // The question has to be set before the restart, since the start of the stage looks at it to
      // decide what to ask.
      handle: () => {
        this.question = next
        this.resetStage()
      },
    })
    this.setMessage(`${this.text(message)} <${this.number}> []`, [ask('number'), ask('height')])
  }

  override onUpdate(stage: number): void {
    if (this.question) {
      this.acquireNumber({ clearInput: false })
      return
    }
    const point = this.acquirePoint()?.point
    // Cleared first, so that moving back onto the start point leaves no old record that a click
    // could still accept.
    this.data = undefined
    if (stage === TURN && point && this.startPos && !samePoint(point, this.startPos))
      this.showNumber(this.startPos, point)
  }

  private showNumber(position: Point, turnPoint: Point): void {
    const { drawing, number, height: textHeight } = this
    const textStyleId = drawing.getCurrentTextStyleId()
    const { currentRotate: drawingRotate } = this.view.coordinate
    // The rotation is added only when it isn't zero, so numbers in an unrotated view carry no such
    // property.
    const customedProps = {
      ...{ textHeight, textStyleId, turnPoint: { ...turnPoint }, sequences: [number] },
      ...(drawingRotate && { drawingRotate }),
    }
    const layerId = drawing.fallbackLayer()?.selId
    // The later entries win: layer, position and properties replace whatever the defaults hold
    // under those names.
    const data = { ...drawing.defaultAttrsManager.getDefaultAttrs(), layerId, position, customedProps }
    this.data = { data }
    this.setPreviewEntity('sequence', { typeName: ObjectNameEnum.PartSequence, ...data })
  }

  /** A leader without length shows no part. */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // A click must not answer a question for a value; other sources may, and Enter without a
    // number keeps the old value.
    if (this.question) return source !== 'click'
    return Boolean(stage === PART ? this.acquirePoint()?.point && (this.nextPos || this.values.typed) : this.data)
  }

  override onStopStage(stage: number): void {
    const { question, values } = this
    if (!question) {
      if (stage === PART) this.startPos = this.acquirePoint()?.point
      return
    }
    // A missing number becomes 0, which both checks below refuse. Numbers are rounded before the
    // check: 7.4 gives 7, while 0.4 gives 0 and changes nothing.
    const typed = values.typed?.number ?? 0
    if (question === 'number' && Math.round(typed) > 0) this.number = Math.round(typed)
    if (question === 'height' && typed > 0) {
      this.height = typed
      keepTextHeight(this.drawing, typed)
    }
    // Has to be cleared before the restart, or the same question would be asked again. The stage
    // itself hasn't advanced, so the point is asked for next.
    this.question = undefined
    this.resetStage()
  }
}
