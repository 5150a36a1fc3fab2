/*
 * Asks for two straight walls and the values of their corner, previews the result and ends with
 * it. The jig stays on stage 0 throughout: what it waits for follows from the queue of questions
 * and from whether a first wall is held, and every step resets the stage to prompt anew. Pointer
 * moves only preview; a click computes the corner again and hands it over.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { tell } from '#common/program/notify.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type End, endPoint } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { wallContent } from '../../../objects/wall/content.ts'
import type { Leg } from '../../../objects/wall/corners.ts'
import type { DbWall } from '../../../objects/wall/wall.ts'
import { axisOf } from '../../../objects/wall/wallAxis.ts'
import type { Wall } from '../../../objects/wall/wallProps.ts'
import { wallNear, whyNoWall } from '../../openings/hostWalls.ts'
import { type CornerValues, joinWalls, type PickedWall, type WallCorner } from './wallCorner.ts'

const size = { kind: 'linear-unit', min: 0, default: 0 } as const
/**
 * Radius 0 means no arc, and only then do the two distances apply.
 */
const isStraight = ({ arcRadius }: CornerValues) => !arcRadius

export const cornerFields: readonly ParamField<CornerValues>[] = [
  { ...size, field: 'arcRadius', message: 'arch.wallChamfer.arcRadius' },
  { ...size, field: 'firstDis', message: 'arch.wallChamfer.firstDis', when: isStraight },
  { ...size, field: 'secondDis', message: 'arch.wallChamfer.secondDis', when: isStraight },
]

/**
 * Strength of the fading; 0 is passed to take it back.
 */
const FADED = 80
const ends: readonly End[] = ['start', 'end']

/** Two straight walls that are to meet. The second one shows the corner before it is clicked. */
export class WallChamferJig extends ParamsJig<CornerValues, WallCorner> {
  readonly fields = cornerFields
  /**
   * Set by the first good click, and what tells the first pick from the second.
   */
  private first?: PickedWall
  /**
   * Walls faded at present, kept so that exactly these can be restored.
   */
  private faded: Wall[] = []
  /** What is being typed, one after the other. */
  private questions: (keyof CornerValues)[] = []

  protected override get storageKey(): string {
    return 'WallChamfer'
  }

  // ----- prompts -----

  override onStartStage(): void {
    // The head of the queue is the current question; with none left, a wall is asked for.
    const [question] = this.questions
    this.setIsUseSnapControls(false)
    this.setCursor(question ? 'cross' : 'rect')
    // During a question Enter has to give the answer, so it must not cancel the jig.
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: !question })
    if (question) {
      this.setMessage(this.text('cmd.specify.A', { A: `arch.wallChamfer.${question}` }), [], this.params[question])
      return
    }
    const values = { A: `arch.wallChamfer.${this.first ? 'second' : 'first'}`, B: '[]' }
    this.setMessage(this.text('cmd.specify.AorB', values), this.valueKeywords)
  }

  private get valueKeywords(): Keyword[] {
    const ask = (intlId: string, abbreviation: string, ...questions: (keyof CornerValues)[]): Keyword => ({
      intlId,
      abbreviation,
      // Replaces the whole queue, so another keyword drops questions still open.
      handle: () => {
        this.questions = questions
        this.resetStage(0)
      },
    })
    return [
      ask('arch.wallChamfer.distances', 'D', 'firstDis', 'secondDis'),
      ask('arch.wallChamfer.arcRadius', 'R', 'arcRadius'),
    ]
  }

  private takeAnswer(question: keyof CornerValues): void {
    // Enter without a number keeps the current value, which the prompt offers.
    const value = this.values.typed?.number ?? this.params[question]
    // Written as a negation so that NaN is refused along with negative numbers. The question stays
    // in the queue and can be answered again.
    if (!(value >= 0)) {
      this.setHint(this.text('noun.inputErr'))
      return
    }
    this.questions.shift()
    // Distances take the place of a radius, and whoever types none wants the walls to meet.
    const others =
      question === 'firstDis' ? { arcRadius: 0 } : question === 'arcRadius' && { firstDis: 0, secondDis: 0 }
    // After 100 and then 150 for the distances, the first answer sets firstDis and clears the
    // radius; the second sets only secondDis, as others is then false and spreads to nothing.
    this.changeParams({ ...others, [question]: value })
    this.resetStage(0)
  }

  // ----- what lies under the pointer -----

  private wallAt(pos: Point): PickedWall | undefined {
    // Half the selection box is the reach, so it follows what the view reports for this point.
    const wall = wallNear(this.drawing, pos, this.view.getSelectRect(pos).width / 2)
    // Curved walls and the wall already picked count as no wall.
    return wall?.wallType === 'line' && wall !== this.first?.wall ? { wall, pos } : undefined
  }

  /** A colleague may have erased it meanwhile. */
  private get isFirstGone(): boolean {
    return Boolean(this.first?.wall.isDestroyed())
  }
  /**
   * Drops the held wall and both previews, so the next click is a first pick again.
   */
  private beginAnew(): void {
    this.first = undefined
    this.setPreviewEntities('corner', [])
    this.setPreviewEntities('first', [])
    this.resetStage(0)
    this.setHint(this.text('arch.fittings.wallGone'))
  }

  override onUpdate(): void {
    // While a number is asked for, the pointer picks nothing.
    if (this.questions.length) {
      this.acquireNumber({ clearInput: false })
      return
    }
    const pos = this.acquirePoint()?.point
    if (!pos) return
    // Checked before joining, which would otherwise work with a wall that is no longer in the
    // drawing.
    if (this.isFirstGone) {
      this.beginAnew()
      return
    }
    const picked = this.wallAt(pos)
    const corner = this.first && picked && joinWalls(this.first, picked, this.params)
    // Restores the walls faded for the last corner; with a corner, shown does the fading itself.
    if (!corner) this.fade([])
    // Without a corner the wall under the pointer is merely outlined, be it the first pick or one
    // that cannot be joined with these values.
    this.setPreviewEntities(
      'corner',
      corner ? this.shown(corner) : picked ? outline(picked, DEFAULT_COLOR.selectColor) : [],
    )
  }

  /** As it will be drawn; the walls fade behind what they become. */
  private shown({ walls, createWall, destroyWall }: WallCorner): TemplateRecord[] {
    // Every end that may take part in the joint: the changed end of both walls and both ends of
    // the bridge.
    const legs: Leg[] = [
      ...walls.map(({ props, end }) => ({ wall: props, end })),
      ...(createWall ? ends.map((end) => ({ wall: createWall, end })) : []),
    ]
    // Tells walls apart by object identity, so callers must pass the same props or createWall
    // object that stands in legs; a copy would meet itself.
    const meeting = (own: Leg) => {
      const joint = endPoint(axisOf(own.wall), own.end)
      return legs.filter((leg) => leg.wall !== own.wall && samePoint(endPoint(axisOf(leg.wall), leg.end), joint, JOINT))
    }
    // The far end keeps its real neighbours; only the end at the corner gets the new ones.
    const joined = walls.flatMap(({ wall, props, end }) => {
      const context = (wall as DbWall).getWallConnectAttrs(props)
      return wallContent({ ...context, pattern: undefined, [end]: meeting({ wall: props, end }) })
    })
    // The bridge is not in the drawing yet, so its surroundings are given by hand, with no pillars
    // or gaps.
    const bridge = createWall
      ? wallContent({
          ...{ wall: createWall, pillars: [], gaps: [] },
          start: meeting({ wall: createWall, end: 'start' }),
          end: meeting({ wall: createWall, end: 'end' }),
        })
      : []
    this.fade([...walls.map(({ wall }) => wall), ...(destroyWall ? [destroyWall] : [])])
    return [...joined, ...bridge].map((record) => ({ ...record, color: DEFAULT_COLOR.previewColor }))
  }
  /**
   * Restoring comes first, so a wall that is in both the old and the new list ends up faded.
   */
  private fade(walls: Wall[]): void {
    const { view, faded } = this
    if (faded.length) view.onSetModelRenderOpacity(faded, 0)
    if (walls.length) view.onSetModelRenderOpacity(walls, FADED)
    this.faded = walls
  }
  override cleanup(): void {
    // The walls themselves were faded, not copies, so they must be restored however the jig ends.
    this.fade([])
    super.cleanup()
  }

  // ----- steps -----

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const [question] = this.questions
    // Walls are taken by click alone. During a question the step is refused even after a good
    // answer, since takeAnswer resets the stage itself.
    if (!question) return source === 'click'
    if (source === 'enter') this.takeAnswer(question)
    return false
  }

  override onStopStage(): void {
    const pos = this.acquirePoint()?.point
    // The first wall may have gone since the last pointer move, so it is checked again here.
    if (this.isFirstGone) {
      this.beginAnew()
      return
    }
    const picked = pos && this.wallAt(pos)
    if (!picked) {
      this.resetStage(0)
      this.setHint(this.text(whyNoWall(this, pos, 'arch.wallChamfer.noWall')))
      return
    }
    if (!this.first) {
      this.first = picked
      this.setPreviewEntities('first', outline(picked, DEFAULT_COLOR.selectColor))
      this.resetStage(0)
      return
    }
    // Computed afresh from the click, as the preview may stem from an earlier pointer position.
    const corner = joinWalls(this.first, picked, this.params)
    if (corner) this.end(corner)
    else {
      // Values that allow no corner end the command with a warning, and no corner is handed over.
      tell('arch.noun.wallChamfer.errorInput', {}, 'warning')
      this.cancel()
    }
  }
}

/**
 * Type and colour come after the attributes, so that they win over a colour the wall brings along.
 */
const outline = ({ wall }: Pick<PickedWall, 'wall'>, color: string): TemplateRecord[] =>
  wall.originEntities().map(({ typeName, attrs }) => ({ ...attrs, typeName, color }))
