/*
 * Places outdoor hydrants and leads pipes off an existing one, as two modes of one command.
 * `template` tells the mode: while it is unset a hydrant hangs on the pointer, and a click on a
 * pipe sets it, after which further clicks lead pipes from that run to the point clicked. Esc
 * first leaves the mode for pipes and goes back to hydrants. In that mode the jig submits just the
 * point, and `onEnd` reads `template` and the ends from the jig to decide whether a pipe or a
 * hydrant is written.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '../../../shared/joints/axis.ts'
import { HeldJig } from '../../../shared/placing/heldJig.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { yesNo } from '../../../shared/objects/fields.ts'
import { symbolsInFolder } from '../../../shared/symbols/symbolsInFolder.ts'
import { WaterType } from '../../names.ts'
import { OutdoorFireHydrantType } from '../../objects/devices/outdoorHydrant.ts'
import { pieceAt, runOf } from '../../objects/pipe/searching.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { pipeUnder } from '../onPipes/ontoPipe.ts'
import { changePipe } from '../pipe/changePipe.ts'
import { queuePipeLike } from '../pipe/newPipe.ts'
import { fireLayerId } from './fireLayer.ts'

interface Params {
  type: OutdoorFireHydrantType
  pipeDimension: boolean
}

/**
 * The keys serve as the values of the panel and as the ends of the message keys, so a new type
 * needs a message too.
 */
const types = Object.keys(OutdoorFireHydrantType) as OutdoorFireHydrantType[]

/** Hydrants hang on the pointer one by one. After a click on a pipe each further click leads one like it there. */
class OutdoorFireHydrantJig extends HeldJig<Params> {
  readonly fields: readonly ParamField<Params>[] = [
    {
      ...{ field: 'type', message: 'wsd.outdoorHydrant.type', kind: 'select', default: 'aboveGround' },
      options: types.map((value) => ({ value, message: `wsd.outdoorHydrant.${value}` })),
    },
    yesNo('pipeDimension', 'wsd.waterPipe.labelPipeDim'),
  ]
  /**
   * From the description of a symbol to its id. It is empty until the folder has been read.
   */
  private symbols = new Map<string, string>()
  template?: DbWaterPipe
  /** As it was clicked: the first pipe that leads off divides it. */
  private main?: Axis

  protected override get symbolId(): string {
    // The panel holds the key of the enum, the map is asked for its value. That value has to equal
    // the description of a symbol, or no hydrant can be shown.
    return this.symbols.get(OutdoorFireHydrantType[this.params.type]) ?? ''
  }
  protected previewLayer(): string | undefined {
    return this.drawing.zeroLayer?.selId
  }
  protected sample(): Placed | undefined {
    const { symbolId } = this
    const { type } = this.params
    // Nothing hangs on the pointer before the symbols have come, nor while pipes are being led.
    if (!symbolId || this.template) return undefined
    return { typeName: WaterType.OUTDOOR_FIRE_HYDRANT, symbolId, sx: 1, sy: 1, sz: 1, customedProps: { type } }
  }

  override onPrepare(): void {
    super.onPrepare()
    symbolsInFolder('wsd', this.drawing, 'VWTSYS', '室外').then(
      (found) => {
        // Of symbols with the same description the last one counts; one without a description is
        // filed under the empty text.
        this.symbols = new Map(found.map(({ id, description = '' }) => [description, id]))
        // No setting has changed, but the symbol can be found from now on, so the handler runs
        // with an empty change.
        if (this.isRunning) this.onParamsChanged({})
      },
      (error) => {
        console.warn('The symbols of hydrants could not be read', error)
        if (this.isRunning) this.setHint(this.text('symbolLibrary.failed'))
      },
    )
  }
  protected override get turningKeywords(): Keyword[] {
    return super.turningKeywords.filter(({ abbreviation }) => abbreviation === 'A' || abbreviation === 'R')
  }

  override onStartStage(stage: number): void {
    // Set before the base class starts the stage, so that the prompt already fits the mode.
    this.placePrompt = this.template ? 'wsd.outdoorHydrant.pipeTo' : 'wsd.outdoorHydrant.place'
    super.onStartStage(stage)
  }
  /** Square from the pipe. */
  pipeTo(point: Point): [Point, Point] | undefined {
    // Goes from the nearest place on the main to the point: with a main from (0, 0) to (10000, 0),
    // a click at (3000, 2000) gives a pipe from (3000, 0) to there. A point on the main itself
    // would give a pipe without length, so the result is undefined.
    const foot = this.main?.getNearest(point).snapPos
    return foot && !samePoint(foot, point) ? [foot, point] : undefined
  }
  override onUpdate(stage: number): void {
    super.onUpdate(stage)
    const point = this.acquirePoint()?.point
    // Without a point, or with one on the main, both ends are undefined, and so is the record for
    // the preview.
    const [from, to] = (point && this.pipeTo(point)) ?? []
    const look = { typeName: ObjectNameEnum.Line, color: DEFAULT_COLOR.previewColor }
    this.setPreviewEntity('pipe', from && to && { ...look, x1: from.x, y1: from.y, x2: to.x, y2: to.y })
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const point = this.acquirePoint()?.point
    // While pipes are led, a typed or other step does not count: it takes a click that yields a
    // pipe with some length.
    if (this.template) return source === 'click' && Boolean(point && this.pipeTo(point))
    if (source === 'click' && point && pipeUnder(point, this)) return true
    return super.canMoveToNextStage(stage, source)
  }
  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point as Point
    // Pipes are looked for just while no main is chosen. Later a click on another pipe is the end
    // of a lead and does not change the main.
    const pipe = this.template ? undefined : pipeUnder(point, this)
    if (pipe) {
      this.template = pipe
      // Takes the axis of the whole run, not just of the piece that was clicked.
      this.main = runOf(pipe).axis
      this.drop()
    } else if (this.template) void this.submit([{ typeName: WaterType.WATER_PIPE, position: point }])
    else {
      super.onStopStage(stage)
      return
    }
    // Reached after a main was chosen or a pipe submitted: the same stage starts again for the
    // next click. Hydrants are left to the base class and return above.
    this.resetStage(0)
  }
  override onEsc(): void {
    if (!this.template) {
      super.onEsc()
      return
    }
    // `sample` gives no hydrant while a template is set, so it is cleared before `hold`.
    this.template = undefined
    this.main = undefined
    this.setPreviewEntity('pipe')
    this.hold()
    this.resetStage(0)
  }
}

/** Hydrants in the street and the pipes to them, each as one step. */
export default class OutdoorFireHydrantCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    return new OutdoorFireHydrantJig(attrs)
  }
  /**
   * The empty default makes an end without a result leave `placed` undefined, and nothing is
   * committed.
   */
  override onEnd([placed]: Placed[] = []): Promise<unknown> | undefined {
    const jig = this.jig as OutdoorFireHydrantJig | undefined
    if (!placed || !jig) return undefined
    const { typeName, ...attrs } = placed
    const { template, params } = jig
    const ends = jig.pipeTo(attrs.position as Point)
    return commitChanges(this, 'OutdoorFireHydrantCmd', [], (transaction) => {
      if (template && ends) {
        // Earlier leads may have divided the main, so the piece to copy is looked up at the foot
        // and not taken from the click.
        const pipe = queuePipeLike(pieceAt(template, ends[0]), new GeoLine(...ends), transaction)
        // The new pipe gets a label of its size if the main has one and the panel asks for it.
        if (template.customedProps.labelPipeDim && params.pipeDimension)
          changePipe(pipe, { labelPipeDim: true }, transaction, this.view.coordinate.currentRotate)
        return
      }
      const layerId = fireLayerId(transaction)
      transaction.newEntity(typeName, { ...newEntityAttrs(this.drawing), ...attrs, ...(layerId && { layerId }) })
    })
  }
}
