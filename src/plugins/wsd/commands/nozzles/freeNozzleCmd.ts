import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { textBesideLine } from '../../../shared/leaders/textPlaces.ts'
import { HeldJig } from '../../../shared/placing/heldJig.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import type { DbNozzle } from '../../objects/valve/nozzle.ts'
import { freeNozzleFields } from '../../panels/nozzles/nozzleFields.ts'
import { ArrangeTypeEnum, type FreeNozzleParams, nozzleRecord } from '../../panels/nozzles/nozzleRecord.ts'
import { ontoPipe } from '../onPipes/ontoPipe.ts'
import { nozzleOf, nozzlePreviewLayer, protectedArea, queueNozzles, USUAL_SPACING } from './nozzles.ts'

const LETTERS = 2.5

/** One sprinkler hangs on the pointer; beside a pipe it jumps onto it. */
class FreeNozzleJig extends HeldJig<FreeNozzleParams> {
  readonly fields = freeNozzleFields
  protected override readonly panelKey = 'FREE_NOZZLE_PANEL'
  /** Where the last one stands that hasn't been taken back. */
  lastPlace: () => Point | undefined = () => undefined

  protected override get symbolId(): string {
    return this.params.symbolId ?? ''
  }
  protected previewLayer(): string | undefined {
    return nozzlePreviewLayer(this.params.pipeLineType, this.drawing)
  }
  protected sample(): Placed | undefined {
    const { params, drawing } = this
    const nozzle = nozzleOf(params, drawing, symbolRatio(this))
    if (!nozzle) return undefined
    return { ...nozzle, customedProps: { ...(nozzle.customedProps as object), shelterPipe: params.connectPipe } }
  }

  override onPrepare(): void {
    super.onPrepare()
    this.fetch()
  }
  protected override onParamsChanged(changes: Partial<FreeNozzleParams>): void {
    super.onParamsChanged(changes)
    if (changes.symbolId) this.fetch()
  }
  private fetch(): void {
    fetchSymbol(this.drawing, this.params.symbolId, () => this.isRunning && super.onParamsChanged({}))
  }

  override acquirePoint(...args: Parameters<HeldJig<FreeNozzleParams>['acquirePoint']>) {
    const found = super.acquirePoint(...args)
    return found && { ...found, point: ontoPipe(found.point, this, this.params.pipeLineType) ?? found.point }
  }

  override onStartStage(stage: number): void {
    this.placePrompt = this.lastPlace() ? 'wsd.nozzle.nozzleInsertPoint' : 'wsd.nozzle.referencePoint'
    super.onStartStage(stage)
  }
  override onUpdate(stage: number): void {
    super.onUpdate(stage)
    const { params } = this
    const [from, to] = [this.lastPlace(), this.acquirePoint()?.point]
    this.setPreviewEntities('way', from && to && !samePoint(from, to) ? this.wayFrom(from, to) : [])
    const isShown = params.isProtectionRadius && to
    this.setPreviewEntity('area', isShown ? protectedArea(to, [USUAL_SPACING, USUAL_SPACING]) : undefined)
  }
  private wayFrom(from: Point, to: Point): TemplateRecord[] {
    const { jigData } = nozzleRecord(this.params)
    const look = { color: DEFAULT_COLOR.previewColor }
    const fontSize = LETTERS * symbolRatio(this)
    const line = { typeName: ObjectNameEnum.Line, x1: from.x, y1: from.y, x2: to.x, y2: to.y, lineType: 'DASHED' }
    const text = {
      ...{ typeName: ObjectNameEnum.MultiText, fontSize, delta: deltaOf(String(Math.round(distance(from, to)))) },
      ...textBesideLine(from, to, { gap: fontSize / 2, layout: this.view.coordinate.currentRotate }),
    }
    const isTold = 'arrangement' in jigData && jigData.arrangement === ArrangeTypeEnum.Free
    return [...(this.params.angleByLastLine ? [] : [line]), ...(isTold ? [text] : [])].map((one) => ({
      ...one,
      ...look,
    }))
  }
}

/** Sprinklers one by one, each a step of its own. One on a pipe divides it. */
export default class FreeNozzleCmd extends BaseCmd<Placed[]> {
  private readonly made: DbNozzle[] = []

  override initJig(attrs: this['attrs']) {
    const jig = new FreeNozzleJig(attrs)
    const stands = (nozzle: DbNozzle) => this.drawing.getObject(nozzle.selId) === nozzle
    jig.lastPlace = () => this.made.findLast(stands)?.position
    return jig
  }
  override onEnd(placed?: Placed[]): Promise<unknown> | undefined {
    const system = (this.jig as FreeNozzleJig | undefined)?.params.pipeLineType
    if (!placed?.length || !system) return undefined
    return commitChanges(this, 'FreeNozzleCmd', [], (transaction) => {
      this.made.push(...queueNozzles(placed, system, transaction))
    })
  }
}
