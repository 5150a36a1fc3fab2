/*
 * Cuts or rounds the corners where branches run into a main pipe. The jig asks in turn for the
 * main pipe, the branches, a size and a side, and each question builds on the answers before it.
 * One method works out the new geometry for the preview, for the refusal of a side and for the
 * commit, so all three agree. At the end each branch is shortened and a new piece is queued beside
 * it.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { isArc } from '#plugins/shared/joints/axis.ts'
import { stroke } from '#plugins/shared/pipes/strokes.ts'
import { pipesAt } from '../../objects/pipe/searching.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { pipeUnder } from '../onPipes/ontoPipe.ts'
import { queuePipeLike } from '../pipe/newPipe.ts'
import { type Chamfered, chamfered, cornerOf } from './chamfer.ts'

/**
 * Two keys, so the last distance and the last radius are remembered apart.
 */
const PIPE_LINE_CHAMFER_STORAGE_KEY = 'pipeLineChamfer'
const PIPE_LINE_FIILET_STORAGE_KEY = 'pipeLineFillet'
const USUAL = 300

interface Answers {
  main: Point
  branches: DbEntity[]
  size: number
  side: Point
}

/**
 * Takes the two ends alone, so an arc would lose its bow. Both questions turn arcs away before
 * this is called.
 */
const straight = ({ axis }: DbWaterPipe): GeoLine => new GeoLine(axis.start, axis.end)

class PipelineChamferJig extends AskJig<Answers> {
  private isRound = false
  /** Found once: the pipe may be another one under the same place later. */
  mainPipe?: DbWaterPipe

  private get storageKey(): string {
    return this.isRound ? PIPE_LINE_FIILET_STORAGE_KEY : PIPE_LINE_CHAMFER_STORAGE_KEY
  }
  /**
   * Checking the click also stores the pipe. A message key refuses the click, `undefined` accepts
   * it, and a refused click clears what an earlier one had found.
   */
  private mainAt(point: Point): string | undefined {
    const pipe = pipeUnder(point, this)
    this.mainPipe = pipe && !isArc(pipe.axis) ? pipe : undefined
    return this.mainPipe ? undefined : 'wsd.pipe.none'
  }

  readonly questions: readonly Question<Answers>[] = [
    { key: 'main', kind: 'point', ask: 'wsd.pipelineChamfer.mainPipe', refuse: (point) => this.mainAt(point) },
    {
      ...{ key: 'branches', kind: 'objects', ask: 'wsd.pipelineChamfer.branchPipe' },
      // Relies on `mainPipe`, so the main pipe has to be asked for first. The corner is sought on
      // the lines that carry both pipes and may lie beyond their ends; a parallel pipe has none
      // and cannot be picked.
      filter: (entity) =>
        isDbWaterPipe(entity) &&
        entity !== this.mainPipe &&
        !isArc(entity.axis) &&
        Boolean(this.mainPipe && cornerOf(straight(this.mainPipe), straight(entity))),
    },
    {
      ...{ key: 'size', kind: 'number' },
      ask: () => this.text(this.isRound ? 'wsd.pipelineChamfer.filletDist' : 'wsd.pipelineChamfer.chamferDist'),
      proposal: () => lastUsed.get(this.storageKey, { size: USUAL }).size,
      refuse: (size: number) => (size > 0 ? undefined : 'noun.inputErr'),
      keywords: () => {
        const handle = () => {
          // The prompt, the proposed size and the keyword all depend on the mode, so the question
          // is put again after a switch.
          this.isRound = !this.isRound
          this.askAgain()
        }
        // Names the mode that the keyword switches to, not the present one.
        const intlId = this.isRound ? 'wsd.pipelineChamfer.chamfer' : 'wsd.pipelineChamfer.fillet'
        return [{ intlId, abbreviation: 'A', skipEnter: true, handle }]
      },
    },
    {
      ...{ key: 'side', kind: 'point', ask: 'wsd.pipelineChamfer.chamferDirect' },
      // One branch that is long enough will do. With a straight cut of 300, branches of 200 and
      // 900 are accepted and only the second is changed.
      refuse: (side: Point) => (this.resultsTo(side).length ? undefined : 'wsd.pipelineChamfer.tooLong'),
    },
  ]

  /** Branches that are too short for it stay as they are. */
  resultsTo(side: Point): { pipe: DbWaterPipe; result: Chamfered }[] {
    const { mainPipe, isRound } = this
    const { branches = [], size = 0 } = this.answers
    if (!mainPipe) return []
    return (branches as DbWaterPipe[]).flatMap((pipe) => {
      const result = chamfered(straight(mainPipe), straight(pipe), side, { size, isRound })
      return result ? [{ pipe, result }] : []
    })
  }
  protected override onPoint(point: Point): void {
    const pieces = this.answers.size ? this.resultsTo(point) : []
    this.setPreviewEntities(
      'pieces',
      pieces.map(({ result }) => ({ ...stroke(result.piece, 0), color: DEFAULT_COLOR.previewColor })),
    )
  }
  protected override complete(): boolean {
    lastUsed.set(this.storageKey, { size: this.answers.size })
    return true
  }
}

/** Of the piece between a branch and its main pipe: what met before meets again, however the two slope. */
function heightsOf(pipe: DbWaterPipe, { corner, piece }: Chamfered): [number, number] {
  const mainsAt = (point: Point) =>
    pipesAt(point, pipe.drawing).filter((one) => one !== pipe && one.getCategory() === pipe.getCategory())
  // Heights of the branch where it is cut and at the old corner.
  const [from, met] = [piece.start, corner].map((point) => pipe.heightAt(point))
  // Only a branch that really met a main pipe is tied to its height. One that passed above or
  // below gets a level piece at its own height.
  const isJoined = mainsAt(corner).some((main) => main.meets(pipe, corner))
  const ends = isJoined ? mainsAt(piece.end).map((main) => main.heightAt(piece.end)) : []
  // Of several pipes at the far end, the one closest in height to the old meeting counts. With
  // `from` 0.5, `met` 0.4 and mains at 0.3 and 2, the piece runs from 0.5 to 0.3. Without any,
  // `end` falls back to `from`.
  const [end = from] = ends.sort((a, b) => Math.abs(a - met) - Math.abs(b - met))
  return [from, end]
}

/** Branches turn into their main pipe by a straight piece or a bend, all as one step. */
export default class PipelineChamferCmd extends BaseCmd<Answers> {
  declare jig?: PipelineChamferJig

  override initJig(attrs: this['attrs']) {
    return new PipelineChamferJig(attrs)
  }
  override onEnd(answers?: Answers): Promise<unknown> | undefined {
    const results = (answers && this.jig?.resultsTo(answers.side)) ?? []
    this.drawing.selectSet.reset()
    if (!results.length) return undefined
    // Read before the commit, while every pipe still has its old line: a shortened branch no
    // longer reaches its corner.
    const turned = results.map((one) => ({ ...one, heights: heightsOf(one.pipe, one.result) }))
    const pipes = results.map(({ pipe }) => pipe)
    return commitChanges(this, 'PipelineChamferCmd', pipes, (transaction) => {
      for (const { pipe, result, heights } of turned) {
        const { branch, piece } = result
        queuePipeLike(pipe, piece, transaction, heights)
        pipe.keepStretch(branch.start, branch.end)
        pipe.setByGeoLine(branch)
        transaction.updateEntity(pipe)
      }
    })
  }
}
