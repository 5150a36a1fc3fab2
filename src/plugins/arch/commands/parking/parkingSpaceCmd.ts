/*
 * Draws rows of parking bays by two clicks each, and on request a third click for the count of
 * cars. The jig turns the point under the cursor into records, which serve both as preview and as
 * the result, so what is seen is what gets submitted. Each row is submitted as soon as its end is
 * set, the next number moves on in the panel, and the jig returns to its first stage. The command
 * turns the submitted records into entities, with layers and text style, in one commit.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { findSymbolByName } from '#database/library/symbolLibrary.ts'
import { _VCH_DIM } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchType } from '../../shared/names.ts'
import { ArchCmd, type Placed, stylesIn } from '../shared/archCmd.ts'
import { heightField, textStyleField } from '../marks/fields.ts'
import { CAR, carLook } from './car.ts'
import { advanceNumber, countText, isSpace, type ParkingParams, parkingRow } from './parkingRow.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'

const length = { kind: 'number', min: 1, unit: 'mm' } as const
const parkingFields: readonly ParamField<ParkingParams>[] = [
  { ...length, field: 'spaceWidth', message: 'arch.parking.spaceWidth', default: 2500 },
  { ...length, field: 'spaceLength', message: 'arch.parking.spaceLength', default: 5300 },
  { field: 'isShowCar', message: 'arch.parking.isShowCar', kind: 'switch', default: false },
  { field: 'isDimSpaceId', message: 'arch.parking.isDimSpaceId', kind: 'switch', default: true },
  {
    ...{ field: 'startSpaceId', message: 'arch.parking.startSpaceId', kind: 'text', default: '001' },
    when: ({ isDimSpaceId }) => isDimSpaceId,
  },
  { field: 'isDimSpaceNum', message: 'arch.parking.isDimSpaceNum', kind: 'switch', default: false },
  heightField('wordHeight'),
  textStyleField,
]

interface ParkingResult {
  /** A list for each row, or for its count. */
  parkingSpaceEnts: Placed[][]
}

const isText = ({ typeName }: Placed) => typeName === ArchType.ARCH_TEXT
/**
 * Texts go on the layer for signs, bays and cars on the one for spaces. Preview and commit both
 * ask here, so they agree.
 */
const purposeOf = (record: Placed) =>
  isText(record) ? LayerTranslateKeyEnum.PARKING_SIGN : LayerTranslateKeyEnum.PARKING_SPACE

/**
 * The stages in their order, which is also the order of the prompts in onStartStage. COUNT is
 * entered only if the count is wanted.
 */
const START = 0
const END = 1
const COUNT = 2

/** Two clicks make a row of bays. The next row goes on with the numbers. */
class ParkingSpaceJig extends ParamsJig<ParkingParams, ParkingResult> {
  readonly fields = parkingFields
  protected override readonly panelKey = 'PARKING_SPACE_PANEL'
  private first?: Point
  private isLeft = true
  private carSymbolId?: string
  /** Bays of the row whose count is still to be placed. */
  private counted = 0

  /**
   * Stored values are found by this exact spelling, which the test uses too; under another one the
   * values kept so far would not be found.
   */
  protected override get storageKey(): string {
    return 'paringSpaceParamsJson'
  }

  override onPrepare(): void {
    super.onPrepare()
    // The search runs while the user may already be drawing. Until the id is there, and also if
    // the search fails, rows come without cars, because parkingRow leaves out a car that has no
    // symbol.
    findSymbolByName(this.drawing, CAR).then(
      (id) => {
        this.carSymbolId = id
        // The panel shows it as well.
        if (this.isRunning) this.changeParams({})
      },
      (error) => console.warn('The car has to wait for the connection', error),
    )
  }

  private get look() {
    const layout = this.view.coordinate.currentRotate
    return { drawingRatio: symbolRatio(this), layout, ...carLook(this.drawing, this.carSymbolId) }
  }

  override onStartStage(stage: number): void {
    this.startPos = stage === END ? this.first : undefined
    // Enter cancels only before a row is begun; after that it gives up the row or its count, as
    // leave does.
    this.setUserInputControls({ PressEnterToCancelJig: stage === START })
    const handle = () => {
      this.isLeft = !this.isLeft
      this.update()
    }
    const turn: Keyword = { intlId: 'arch.parking.changeDirection', abbreviation: 'Q', skipEnter: true, handle }
    const message = ['selectStart', 'selectEnd', 'selectDimPos'][stage]
    this.setMessage(this.text(`arch.parking.${message}`), stage === END ? [turn] : [])
  }

  /** As it would be stored for a click at the point. */
  private recordsAt(point: Point): Placed[] {
    const { currentStage: stage, first } = this
    const style = this.drawing.textStyles.find(({ attrs }) => attrs.name === _VCH_DIM.name)
    // The style chosen in the panel comes first, then the drawing's own _VCH_DIM style. If the
    // drawing lacks that, the id stays empty, the text record goes without one, and onEnd fills it
    // in.
    const params = { ...this.params, textStyleId: this.params.textStyleId || (style?.selId ?? '') }
    const place = { position: point, rotate: this.view.coordinate.currentRotate }
    if (stage === COUNT) return [countText(this.counted, place, params, this.look.drawingRatio)]
    return stage === END && first ? parkingRow(first, point, this.isLeft, params, this.look) : []
  }
  override onUpdate(): void {
    const point = this.acquirePoint(this.startPos)?.point
    if (!point) return
    // Keeps the preview layer found for each purpose during one update. Twenty numbered bays are
    // forty records but need only two layers.
    const layers = new Map<string, string>()
    const layerOf = (purpose: ReturnType<typeof purposeOf>) => {
      const known = layers.get(purpose) ?? createPreviewLayerByFunction(purpose, this.drawing).selId
      layers.set(purpose, known)
      return known
    }
    const look = { color: DEFAULT_COLOR.byLayer, lineType: 'ByLayer' }
    this.setPreviewEntities(
      'row',
      this.recordsAt(point).map((record) => ({ ...record, ...look, layerId: layerOf(purposeOf(record)) })),
    )
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // Only a click or typed input sets a point; other ways of moving on are turned down.
    const point = source === 'click' || this.values.typed ? this.acquirePoint(this.startPos)?.point : undefined
    if (!point) return false
    // An end too near for a single bay, such as 2400 for a width of 2500, keeps the stage and
    // shows a hint.
    const isEnough = stage !== END || this.recordsAt(point).length > 0
    if (!isEnough) this.setHint(this.text('arch.parking.limitFlag'))
    return isEnough
  }
  override onStopStage(stage: number): void {
    // The cast relies on canMoveToNextStage, which lets a stage pass only when there is a point.
    const point = this.acquirePoint(this.startPos)?.point as Point
    if (stage === START) {
      this.first = point
      return
    }
    // Built before anything is reset, since recordsAt reads the stage, the first point and the
    // next number.
    const records = this.recordsAt(point)
    this.setPreviewEntities('row', [])
    void this.submit({ parkingSpaceEnts: [records] })
    if (stage === END) {
      const { isDimSpaceId, startSpaceId, isDimSpaceNum } = this.params
      // Cars and numbers are among the records as well, so only the bays are counted.
      this.counted = records.filter(isSpace).length
      this.first = undefined
      // A row of three that began with 001 has used 001 to 003, so the next one begins with 004.
      // Without numbers the start stays as it is.
      if (isDimSpaceId) this.changeParams({ startSpaceId: advanceNumber(startSpaceId, this.counted) })
      this.resetStage(isDimSpaceNum ? COUNT : START)
    } else this.resetStage(START)
  }

  /** A row that was begun, or its count, can be left out. */
  private leave(): void {
    // Ends the command only when no row is begun. Otherwise just the unfinished row or count is
    // dropped; rows already submitted are not touched.
    if (this.currentStage === START) this.cancel()
    else {
      this.first = undefined
      this.setPreviewEntities('row', [])
      this.resetStage(START)
    }
  }
  override onEsc(): void {
    this.leave()
  }
  override onEnterEmpty(): void {
    this.leave()
  }
}

/** Rows of parking bays with their numbers. */
export default class ParkingSpaceCmd extends ArchCmd<ParkingResult> {
  protected readonly label = 'ParingSpaceCmd'

  override initJig(attrs: this['attrs']) {
    return new ParkingSpaceJig(attrs)
  }
  override onEnd(result?: ParkingResult): Promise<unknown> | undefined {
    const records = result?.parkingSpaceEnts.flat() ?? []
    if (!records.length) return undefined
    return this.commit((transaction, layerOf) => {
      const look = { ...newEntityAttrs(this.drawing), color: DEFAULT_COLOR.byLayer }
      // Made once for the whole commit, so that the texts of a row can share one style.
      const styleFor = stylesIn(transaction)
      for (const record of records) {
        const { typeName, ...attrs } = record
        const own = attrs.customedProps as object | undefined
        const style = (id?: string) => id || styleFor(_VCH_DIM)
        const written = isText(record) && own && { customedProps: this.withStyle(own, style) }
        // The order of the spreads matters: the completed text properties replace the record's
        // own, and color and layer come last so that nothing in the record overrides them.
        transaction.newEntity(typeName, { ...attrs, ...written, ...look, layerId: layerOf(purposeOf(record)) })
      }
    })
  }
}
