/*
 * Lets the user point at bars in a label and puts a marker behind them, changes it or takes it
 * away. The jig takes a click or a window, finds the letters it hits, and turns these into numbers
 * of parts, counted between the plus signs. The texts are rewritten as deltas first and reach the
 * entities only in the transaction at the end. After each pick the same stage starts anew, so the
 * command goes on until it is cancelled.
 */
import { textTargetOf } from '#commands/draw/multiText/textTarget.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { deltaText, getDelta, type TextRun } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, midPoint } from '#geometry/base/vec.ts'
import { isPointInPoly, sharedArea } from '#geometry/polygon/polygonMath.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import { lettersIn } from '../../../../arch/commands/texts/counting/countedText.ts'
import { isDbArchText } from '../../../../arch/shared/texts/archText.ts'
import { type LabelToggle, LabelToggleEnum, partsOf, toggleParts } from './markers.ts'

/** Where the user points: at a place, or with a window. */
type Pick = { point: Point } | { window: Point[] }

/**
 * A change worked out but not yet made: the entity still has its old text, and delta holds the new
 * runs as JSON.
 */
interface Toggled {
  entity: DbEntity
  delta: string
}

const isLabel = (entity: DbEntity): boolean => {
  if (!isDbMultiText(entity) && !isDbArchText(entity)) return false
  // Without a plus sign there is only one part, and toggleParts would leave it as it is.
  return deltaText(textTargetOf(entity)?.attrs.delta).includes('+')
}

/** The parts of a label at which the user points. A click means the nearest one. */
function partsAt(text: DbMultiText, runs: readonly TextRun[], pick: Pick): Set<number> {
  // Where each run begins in the whole text: runs of 4, 3 and 5 letters start at 0, 4 and 7.
  // Letters know only their place within a run, while parts count from the start of the text.
  const starts = runs.map((_, i) => runs.slice(0, i).reduce((sum, { insert }) => sum + insert.length, 0))
  const parts = partsOf(runs.map(({ insert }) => insert).join(''))
  const frames = text.getCharBboxArray()
  const letters = lettersIn(text, runs).flatMap((origin, i) => {
    const at = origin && starts[origin.run] + origin.at
    // The sign between two parts belongs to the one behind it.
    const part = parts.findLastIndex((one, k) => at !== undefined && one.at - (k ? 1 : 0) <= at)
    // A letter without an origin in the runs, or without a frame, can't be pointed at and drops
    // out.
    return part < 0 || !frames[i] ? [] : { part, frame: frames[i] }
  })
  // A window can mean several parts. Sharing an edge is not enough, the common area must be
  // greater than 0.
  if ('window' in pick)
    return new Set(letters.filter(({ frame }) => sharedArea(frame, pick.window) > 0).map(({ part }) => part))
  // Inside a frame the distance is 0; elsewhere it runs to the middle of the letter, taken between
  // two opposite corners.
  const away = ({ frame }: (typeof letters)[number]) =>
    isPointInPoly(pick.point, frame) ? 0 : distance(pick.point, midPoint(frame[0], frame[2]))
  // There is no limit to the distance, as the label itself was already selected.
  const [nearest] = letters.sort((a, b) => away(a) - away(b))
  return new Set(nearest ? [nearest.part] : [])
}

function toggled(entity: DbEntity, pick: Pick, kind: LabelToggle): Toggled | undefined {
  const target = textTargetOf(entity)
  const text = target?.textIn(entity)
  if (!target || !isDbMultiText(text)) return undefined
  const runs = getDelta(target.attrs.delta)
  const hit = partsAt(text, runs, pick)
  const delta = JSON.stringify(toggleParts(runs, (part) => hit.has(part), kind))
  // An unchanged text gives nothing, so that a pick without effect makes no commit.
  return delta === JSON.stringify(runs) ? undefined : { entity, delta }
}

/** Each pick changes the parts of a label that it means, and the next one may follow. */
class LabelToggleJig extends BaseJig<Toggled[]> {
  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
    this.setMessage(this.text('structure.labelToggle.pick'))
    void this.acquireSelectionSet([], undefined, { filterFunction: isLabel, isReset: true, isAskedAnew: true })
  }
  override canMoveToNextStage(): boolean {
    return this.drawing.selectSet.getSelectNum() > 0
  }
  /**
   * Reads the selection, submits what it changes and starts over. The changes must be worked out
   * before the reset, since they need the selected entities and the window.
   */
  override onStopStage(): void {
    const { selectSet } = this.drawing
    const { data, windows } = selectSet
    const window = windows.at(-1)
    const point = this.lastSelectionClickPos
    // A window goes before a click; with neither, no text is changed.
    const pick = window ? { window: rectCorners(window) } : point && { point }
    // Typed at the command line, it comes without a kind.
    const kind = (this.attrs.subType || LabelToggleEnum.CORNERBAR) as LabelToggle
    const models = pick ? data.flatMap((entity) => toggled(entity, pick, kind) ?? []) : []
    selectSet.reset()
    if (models.length) void this.submit(models)
    // Back to the first stage, where onStartStage asks for the next label.
    this.resetStage(0)
  }
}

/** Marks the bars of labels such as "4ϕ22+8ϕ18" as corner bars, solid or hollow, or takes the mark away. */
export default class LabelToggleCmd extends BaseCmd<Toggled[]> {
  override initJig(attrs: this['attrs']) {
    return new LabelToggleJig(attrs)
  }
  /**
   * Takes all labels of one pick into a single commit, so that one undo brings them back together.
   */
  override onEnd(models?: Toggled[]): Promise<unknown> | undefined {
    if (!models?.length) return undefined
    const texts = models.map(({ entity }) => entity)
    return commitChanges(this, 'labelToggleCmd', texts, (transaction) => {
      for (const { entity, delta } of models) {
        const target = textTargetOf(entity)
        // Changing the text can touch more than one object, so every pair of object and new
        // attributes is applied before the entity is reported as updated.
        for (const [object, record] of target?.changed({ ...target.attrs, delta }) ?? []) object.replaceAttrs(record)
        transaction.updateEntity(entity)
      }
    })
  }
}
