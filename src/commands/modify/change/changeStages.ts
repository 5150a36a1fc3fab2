/*
 * Holds the questions of the change command: a point, the lines that follow it, a radius for each
 * circle, and properties by name. A stage turns its answer into edits on the jig and then ends,
 * after which the jig chooses the next one. The point is remembered on the jig, since the line and
 * circle stages make their edits from it. The property stage works differently: it keeps its edits
 * itself, asks again and again, and finishes the command directly.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbCircle } from '#database/entities/circle/circle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { BaseChildStage } from '../../framework/stages/loopStage.ts'
import { InputMode } from '../../framework/input/vocabulary.ts'
import type { ChangeJig } from './changeJig.ts'
import { type Edit, moveNearerEnd, type Property, properties, setProperty, setRadius } from './edits.ts'

/** One question about the selected entities. */
export abstract class ChangeJigChildStage extends BaseChildStage<ChangeJig> {
  get originSelectedModels(): readonly DbEntity[] {
    return this.ownerJig.selectModels
  }
  get originCurrentModel(): DbCircle | undefined {
    return this.ownerJig.currentModel
  }
  /** Those that are changed already. */
  get originFinalModels(): readonly DbEntity[] {
    return this.ownerJig.finalModels
  }

  override canMoveToNextStage(): boolean {
    const { nextPos, values } = this.ownerJig
    return nextPos !== undefined || values.typed !== undefined
  }
}

/** The point to which lines go, and through which a circle runs that is changed alone. */
export class ChangeJigChildStagePoint extends ChangeJigChildStage {
  override onStartStage(): void {
    const jig = this.ownerJig
    const peculiarity = {
      intlId: 'cmd.change.peculiarity',
      abbreviation: 'P',
      handle: () => this.events.onChangeStage?.('peculiarity'),
    }
    jig.setMessage(jig.text('cmd.specify.AorB', { A: 'cmd.change.point', B: '[]' }), [peculiarity])
  }

  override onUpdate(): void {
    const jig = this.ownerJig
    const point = jig.acquirePoint()?.point
    if (!point) return
    // Only remembered and shown; the edits for it are made in the stages that follow.
    jig.basePos = point
    const [circle] = jig.circles
    const isAlone = circle && this.originSelectedModels.length === 1
    // With several selected the preview moves only line ends, as circles are asked for their radii
    // later.
    jig.showChanges(isAlone ? radiusTo(circle, point) : endTo(jig, point))
  }
}

/** Lines have nothing to ask: their nearer ends go to the point at once. */
export class ChangeJigChildStageLine extends ChangeJigChildStage {
  override onStartStage(): void {
    const jig = this.ownerJig
    // Pending has to be set before the stage stops, because the jig keeps it at that moment.
    if (jig.basePos) jig.pending = [endTo(jig, jig.basePos)]
    this.triggerStage('onStopStage')
  }
}

/** The radius of a circle. One that is changed alone has it from the point. */
export class ChangeJigChildStageCircle extends ChangeJigChildStage {
  override onStartStage(): void {
    const jig = this.ownerJig
    const { originCurrentModel: circle, originSelectedModels, originFinalModels } = this
    // The circle in turn has already left the selected ones, so zero means that it was alone. With
    // its centre at (500, 500) and the point at (500, 580) it gets the radius 80 without a
    // question.
    if (originSelectedModels.length + originFinalModels.length === 0) {
      this.onEnterEmpty()
      return
    }
    // The distance to the pointer is measured from the centre.
    jig.startPos = circle?.center()
    jig.inputViewController.setInputMode(InputMode.LENGTH)
    jig.setMessage(jig.text('cmd.change.changeRadius'))
  }

  override onUpdate(): void {
    const jig = this.ownerJig
    const { originCurrentModel: circle } = this
    const radius = jig.acquireDistance()?.distance
    // A radius of zero or none leaves the last valid one pending.
    if (!circle || !radius) return
    // Replaced, not added to, so that only the last radius is kept.
    jig.pending = [setRadius(circle, radius)]
    jig.showChanges()
  }

  /** What is shown holds. */
  override onEnterEmpty(): void {
    const jig = this.ownerJig
    const { originCurrentModel: circle } = this
    // Enter before any radius was given takes the distance to the point.
    if (circle && jig.basePos && !jig.pending.length) jig.pending = [radiusTo(circle, jig.basePos)]
    this.triggerStage('onStopStage')
  }
}

/**
 * Ortho is read when the edit is made, so switching it later doesn't alter an edit that is kept.
 */
const endTo = ({ editor }: ChangeJig, point: Point): Edit =>
  moveNearerEnd(point, editor.systemSetting.snapSetting.ortho.isActive)

const radiusTo = (circle: DbCircle, point: Point): Edit => setRadius(circle, distance(circle.center(), point))

/** Which property, and then its value, until Enter. */
export class ChangeJigChildStagePeculiarity extends ChangeJigChildStage {
  private property?: Property

  override onStartStage(): void {
    const jig = this.ownerJig
    jig.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true, ReserveMessageOnly: true })
    // The point that the pointer suggested is given up.
    jig.showChanges()
    const { property } = this
    // The stage starts anew for each question: without a property it offers the list, with one it
    // asks for the value.
    if (property) {
      jig.setMessage(jig.text(property.intlId))
      return
    }
    const keywords = properties.map((one) => ({
      intlId: one.intlId,
      abbreviation: one.abbreviation,
      handle: () => this.ask(one),
    }))
    jig.setMessage(jig.text('cmd.change.peculiarityInput', { A: '[]' }), keywords)
  }

  private ask(property?: Property): void {
    this.property = property
    this.ownerJig.resetStage()
  }

  override onUpdate(): void {
    // A name may be typed here, also one that is a number or a calculation.
    if (this.property) this.ownerJig.acquireString(false, true)
  }

  override canMoveToNextStage(): boolean {
    const { property, ownerJig: jig } = this
    const text = jig.values.typed?.text.trim()
    // While the list is shown, typed text that is no keyword leads nowhere.
    if (!property || !text) return false
    const value = property.read(text, jig.drawing)
    // Compared with undefined, since 0 is a valid answer, for instance for opacity.
    if (value === undefined) {
      jig.setHint(jig.text('noun.inputErr'))
      return false
    }
    jig.pending = [setProperty(property.key, value)]
    jig.keepPending()
    this.ask()
    // Never moves on: the edit is kept already, and ask() has gone back to the list. Only Enter
    // leaves.
    return false
  }

  override onEnterEmpty(): void {
    // With a property open, Enter gives up that one question; at the list it finishes with all
    // that was kept.
    if (this.property) this.ask()
    else this.ownerJig.finish()
  }
}
