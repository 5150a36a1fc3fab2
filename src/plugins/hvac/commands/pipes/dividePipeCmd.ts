/*
 * Places branch joints, either freely or where picked pipes meet, as the arrange parameter says.
 * Free joints hang on the pointer and follow the stages of HeldJig. For joints on pipes, clicks
 * gather the main pipe and then its branches in picked, until a second branch or Enter makes
 * connect work out the place. connect submits the joint while parting is set; the command's onEnd
 * reads parting and changes the pipes in the same transaction that adds the joint.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { pixelsInDrawing } from '#commands/framework/pixels.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { pipesAt } from '#plugins/shared/pipes/drawing/searching.ts'
import { stroke } from '#plugins/shared/pipes/strokes.ts'
import { HeldJig } from '#plugins/shared/placing/heldJig.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { HvacType, PipelineLayerCategories, PiplelineSmallCategories } from '../../names.ts'
import type { DbCondensatePipe } from '../../objects/pipes/condensatePipe.ts'
import {
  BASE,
  type DividePipeProps,
  type DividePipeSize,
  dividePipeFields,
  getBaseAllLinePts,
} from '../../objects/pipes/dividePipe.ts'
import { hvacPipes } from '../../objects/pipes/searching.ts'
import { getPipelineLayerSetting, getPipelineProps, pipeLayerId } from '../../settings/pipelineSetting.ts'
import { branchPipesIsSuit, jointOn, leadTo, type Parting } from './branching.ts'

type Params = Pick<
  DividePipeProps,
  'dividePipeLength' | 'branchPipeLength' | 'modelNumber' | 'elevation' | 'hasHatch'
> & { arrange: 'arbitrary' | 'connectPipe' }

const { REFRIGERATION_PIPE } = PiplelineSmallCategories
const { FITTINGS } = PipelineLayerCategories
/**
 * In pixels of the view, so the reach in drawing units changes with the zoom.
 */
const REACH = 8
/**
 * The picked list holds the main pipe too, so a length above 2 means that both branches are there.
 */
const MOST_BRANCHES = 2

/** By which of its points the joint is held: the apex, or the end of a stub. */
const heldAt: readonly ((size: DividePipeSize) => Point)[] = [
  () => ({ x: 0, y: 0 }),
  ({ dividePipeLength: body, branchPipeLength: stub }) => ({ x: BASE * body + stub, y: 0 }),
  ({ dividePipeLength: body, branchPipeLength: stub }) => ({ x: BASE * body + stub, y: body / 4 }),
]

/** A branch joint hangs on the pointer, or is put where picked pipes meet. */
class DividePipeJig extends HeldJig<Params> {
  readonly fields = [
    {
      ...{ field: 'arrange', message: 'hvac.dividePipe.arrange', kind: 'select', default: 'arbitrary' },
      options: ['arbitrary', 'connectPipe'].map((value) => ({ value, message: `hvac.dividePipe.${value}` })),
    },
    ...dividePipeFields,
  ] as readonly ParamField<Params>[]
  protected override readonly panelKey: string = 'hvacPipePanel'
  /**
   * An index into heldAt; it goes 0, 1, 2 and back to 0.
   */
  private base = 0
  /**
   * The rotation and mirroring taken over when the held point changes.
   */
  private turned = {}
  /** The main pipe and its branches. */
  private picked: DbCondensatePipe[] = []
  /** While a joint on pipes is being stored. */
  parting?: Parting

  private get connects(): boolean {
    return this.params.arrange === 'connectPipe'
  }
  protected previewLayer(): string | undefined {
    const name = getPipelineLayerSetting(REFRIGERATION_PIPE, FITTINGS, this.drawing)?.layerName
    return this.drawing.layers.find((layer) => layer.name === name)?.selId
  }

  // ----- free -----

  protected sample(): Placed | undefined {
    // On pipes nothing hangs on the pointer, so there is no sample.
    return this.connects ? undefined : { ...this.jointFrom(heldAt[this.base](this.params)), ...this.turned }
  }
  private jointFrom(apex: Point): Placed {
    // The way of placing belongs to the jig and isn't stored with the joint.
    const { arrange: _way, ...props } = this.params
    // A missing setting and a line weight of 0 both give 0.35.
    const lineWeight = getPipelineProps(REFRIGERATION_PIPE, this.drawing)?.lineWeight || 0.35
    const points = getBaseAllLinePts(apex, props)
    return {
      typeName: HvacType.DIVIDE_PIPE,
      customedProps: { ...props, points, lineWeight, drawingRatio: symbolRatio(this) },
    }
  }
  /** One key holds it at its next point, turned as it is. */
  protected override get turningKeywords() {
    const next = () => {
      // Read before hold() takes up the next point, so that the joint keeps its turn. With nothing
      // placed the three values are undefined.
      const [{ rotate, sx, sy } = {} as Placed] = this.placed()
      this.turned = { rotate, sx, sy }
      this.base = (this.base + 1) % heldAt.length
      this.hold()
    }
    return super.turningKeywords.map((word) => (word.abbreviation === 'T' ? { ...word, handle: next } : word))
  }

  // ----- on pipes -----

  override onStartStage(stage: number): void {
    if (!this.connects) {
      super.onStartStage(stage)
      return
    }
    // Enter may cancel only while nothing is picked; after that it finishes the joint in
    // onEnterEmpty.
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: !this.picked.length })
    this.setMessage(this.text(this.picked.length ? 'hvac.dividePipe.pickBranch' : 'hvac.dividePipe.pickMain'))
  }
  private get pointed(): DbCondensatePipe | undefined {
    const point = this.acquirePoint()?.point
    const reach = pixelsInDrawing(this.view, REACH)
    const away = ({ axis }: DbCondensatePipe) => (point ? axis.getNearest(point).minDist : 0)
    // The nearest pipe comes first. The result is undefined without a point or with no pipe in
    // reach.
    return point && pipesAt(point, this.drawing, { ...hvacPipes, reach }).sort((a, b) => away(a) - away(b))[0]
  }
  override onUpdate(stage: number): void {
    if (!this.connects) {
      super.onUpdate(stage)
      return
    }
    this.acquirePoint()
    const marks = this.picked.map(({ axis }) => ({ ...stroke(axis, 0), color: DEFAULT_COLOR.previewColor }))
    this.setPreviewEntities('picked', marks)
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (!this.connects) return super.canMoveToNextStage(stage, source)
    if (source !== 'click') return false
    const { pointed: pipe, picked } = this
    // The first pick is the main pipe. Until there is one, main is undefined and no check of the
    // branches takes place.
    const [main, ...branches] = picked
    // Holds the key of the message that says why the pipe is refused, or nothing if it fits. A new
    // branch is checked together with those picked before.
    const refusal = !pipe
      ? 'wsd.pipe.noPipe'
      : picked.includes(pipe)
        ? 'hvac.dividePipe.isPicked'
        : main && branchPipesIsSuit(main, [...branches, pipe])
    if (refusal) this.setHint(this.text(refusal))
    else this.picked = [...picked, pipe as DbCondensatePipe]
    return !refusal
  }
  override onStopStage(stage: number): void {
    if (!this.connects) {
      super.onStopStage(stage)
      return
    }
    // A click that isn't the last one only adds to the picked pipes.
    if (this.picked.length > MOST_BRANCHES) this.connect()
    // All picks are made in stage 0, so it starts again after each click, with the next prompt.
    this.resetStage(0)
  }
  override onEnterEmpty(source?: StepSource): void {
    if (!this.connects || !this.picked.length) {
      super.onEnterEmpty(source)
      return
    }
    // Two picks are a main pipe and one branch, enough for a joint. A main pipe alone is let go.
    if (this.picked.length > 1) this.connect()
    else this.picked = []
    this.resetStage(0)
  }
  /**
   * With pipes picked, Esc only clears them; pressed again, it does what it does elsewhere.
   */
  override onEsc(): void {
    if (!this.picked.length) super.onEsc()
    else this.forget()
  }
  private forget(): void {
    this.picked = []
    this.setPreviewEntities('picked', [])
    this.resetStage(0)
  }
  private connect(): void {
    const [main, ...branches] = this.picked
    const place = jointOn(main, branches, this.params)
    // The shape is built around the origin, since position, rotate and sy then put it in place.
    const joint = this.jointFrom({ x: 0, y: 0 })
    const { apex: position, rotate, isMirrored } = place
    // It lies where its pipes do.
    const customedProps = { ...(joint.customedProps as DividePipeProps), elevation: main.heightAt(position) }
    const placed = [{ ...joint, customedProps, position, rotate, sx: 1, sy: isMirrored ? -1 : 1 }]
    // Has to be set before submit, as onEnd learns from it which pipes to change, and cleared
    // afterwards, or a later free joint would change them again.
    this.parting = { main, branches, place }
    void this.submit(placed)
    this.parting = undefined
    this.picked = []
    this.setPreviewEntities('picked', [])
  }
  /**
   * Any changed parameter discards the picks, not only arrange. The joint on the pointer is
   * dropped once pipes are to be connected.
   */
  protected override onParamsChanged(changes: Partial<Params>): void {
    this.picked = []
    if (this.connects) this.drop()
    super.onParamsChanged(changes)
  }
}

/** Each joint is a step of its own, with the pipes that it parts. */
export default class DividePipeCmd extends BaseCmd<Placed[]> {
  /**
   * Only narrows the type: declare creates no field that could overwrite the inherited one.
   */
  declare jig?: DividePipeJig

  override initJig(attrs: this['attrs']) {
    return new DividePipeJig(attrs)
  }
  override onEnd(placed?: Placed[]): Promise<unknown> | undefined {
    if (!placed) return undefined
    // Kept in a local, because connect() clears the field without waiting for the submit to
    // finish.
    const parting = this.jig?.parting
    const pipes = parting ? [parting.main, ...parting.branches] : []
    return commitChanges(this, 'dividePipe', pipes, (transaction) => {
      const layerId = pipeLayerId(REFRIGERATION_PIPE, transaction, FITTINGS)
      if (parting) leadTo(parting, transaction)
      for (const { typeName, ...joint } of placed)
        transaction.newEntity(typeName, { ...newEntityAttrs(this.drawing), layerId, ...joint })
    })
  }
}
