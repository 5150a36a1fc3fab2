/*
 * Places rows of electrical cabinets: a jig shows the row at the pointer, and a click commits it
 * as new entities with their labels. `placed` works out position, turn and properties for the
 * whole row from the one held cabinet, and the preview is drawn from that. `onEnd` takes records
 * of the same shape, makes layer and text style in the same transaction, and then moves the jig's
 * start number on, so that the next row continues the count.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { Keyword } from '#commands/framework/input/vocabulary.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { _VCH_DIM, previewTextStyle, queueTextStyle } from '#database/styles/textStyles.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { HeldJig } from '#plugins/shared/placing/heldJig.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { ELEC_TEXT_STYLE, ElecLayers, ElecObjectNameEnum } from '../../names.ts'
import { labelRecords } from '../../objects/cabinets/cabinet.ts'
import { cabinetFields, type CabinetValues } from '../../objects/cabinets/fields.ts'
import { type CabinetProps, TYPE_TEXT } from '../../objects/cabinets/labels.ts'

/**
 * `number` is left out because it is put together for each cabinet from the letters, the start
 * number and its index in the row.
 */
interface Params extends Omit<CabinetValues, 'number'> {
  count: number
  /** In which direction the numbers go up. */
  sortType: 'right' | 'left'
  numberText: string
  startNumber: number
  /** From the click to the first one. */
  XOffset: number
  /**
   * Turned along with the row, so at 90° it no longer runs along the drawing's Y axis.
   */
  YOffset: number
}

/**
 * Spread before the keys that differ, so that `min: 0` of the start number wins over the 1 here.
 */
const whole = { kind: 'number', default: 1, min: 1, step: 1 } as const
const offset = { kind: 'number', default: 0, min: -1e6, max: 1e6, unit: 'mm' } as const
const fields: readonly ParamField<Params>[] = [
  ...(cabinetFields as unknown as readonly ParamField<Params>[]),
  { field: 'numberText', message: 'electrical.cabinet.numberText', kind: 'text', default: 'AL' },
  { field: 'startNumber', message: 'electrical.cabinet.startNumber', ...whole, min: 0, max: 1e6 },
  { field: 'count', message: 'word.count', ...whole, max: 200 },
  {
    ...{ field: 'sortType', message: 'electrical.cabinet.order', kind: 'select', default: 'right' },
    options: ['right', 'left'].map((value) => ({ value, message: `electrical.cabinet.order.${value}` })),
  },
  { field: 'XOffset', message: 'electrical.cabinet.xOffset', ...offset },
  { field: 'YOffset', message: 'electrical.cabinet.yOffset', ...offset },
]

interface Place {
  position: Point
  /** Degrees. */
  rotate: number
}
interface Cabinet extends Place {
  customedProps: CabinetProps
}

/**
 * Shared by preview and commit, so that the labels look the same in both.
 */
const textStyle = { ..._VCH_DIM, name: ELEC_TEXT_STYLE }

/** A row of cabinets hangs on the pointer, by one that isn't shown itself. */
class ElectricalCabinetJig extends HeldJig<Params> {
  readonly fields = fields

  protected previewLayer(): string | undefined {
    return undefined
  }
  protected sample(): Placed {
    return { typeName: ElecObjectNameEnum.ELECTRICAL_CABINET, visibility: false }
  }

  /**
   * Remembered parameters may pair a type with the letters of another one, so these are put right
   * first.
   */
  override onPrepare(): void {
    this.letterByType()
    super.onPrepare()
  }
  protected override onParamsChanged(changes: Partial<Params>): void {
    // If the letters had to follow, they have already gone through `changeParams`, and this change
    // ends here.
    if (changes.type && this.letterByType()) return
    super.onParamsChanged(changes)
  }
  /** The letters before the numbers are those of the type, until somebody has written his own. */
  private letterByType(): boolean {
    // With type AP, letters that are the key of another type become AP, and letters not in the
    // table stay. Only own keys count, so a word such as `toString` is taken as the user's.
    // Afterwards both are equal, so a second call changes nothing.
    const { type, numberText } = this.params
    const isOther = numberText !== type && Object.hasOwn(TYPE_TEXT, numberText)
    if (isOther) this.changeParams({ numberText: type })
    return isOther
  }

  private propsOf(i: number): CabinetProps {
    // What concerns the row and not the single cabinet is taken out here, so that `props` holds
    // just what is stored with it. With start 1 and count 3 the numbers run 1, 2, 3 to the right,
    // or 3, 2, 1 if they go up to the left.
    const { count, sortType, numberText, startNumber, textHeight, XOffset: _x, YOffset: _y, ...props } = this.params
    const fontSize = textHeight * symbolRatio(this)
    const number = `${numberText}${startNumber + (sortType === 'left' ? count - 1 - i : i)}`
    // At a rotation of 0 the key `layout` is left out altogether.
    const { currentRotate: layout } = this.view.coordinate
    return { ...props, fontSize, number, ...(layout && { layout }) }
  }
  protected override placed(): (Placed & Cabinet)[] {
    const [held] = super.placed() as (Placed & Place)[]
    const { count, length, XOffset, YOffset } = this.params
    // While nothing is held the row is empty. Otherwise the steps are turned with it: at 90°, a
    // length of 800 and no offsets, the second cabinet stands 800 above the first.
    return Array.from({ length: held ? count : 0 }, (_, i) => {
      const { typeName, position, rotate } = held
      const aside = rotateVector({ x: XOffset + i * length, y: YOffset }, toRadian(rotate))
      return { typeName, position: add(position, aside), rotate, customedProps: this.propsOf(i) }
    })
  }
  private showRow(): void {
    const { drawing } = this
    // A preview has no transaction, so style and colour are given directly instead of through a
    // new layer.
    const textStyleId = previewTextStyle(drawing, textStyle)
    const row = this.placed().map((one) => ({
      ...{ ...one, color: 'ByLayer', lineType: 'ByLayer' },
      nestedEntities: labelRecords(drawing, one.customedProps, one, { textStyleId, color: ElecLayers.CABINET.color }),
    }))
    this.setPreviewEntities('row', row)
  }

  override onUpdate(stage: number): void {
    // The base class goes first, because the row is counted from the place that it holds.
    super.onUpdate(stage)
    this.showRow()
  }
  protected override get turningKeywords(): Keyword[] {
    return super.turningKeywords.map(({ handle, ...key }) => ({
      ...key,
      // A turn by keyword need not move the pointer, so the row is redrawn at once, after the
      // original handler has turned it.
      handle: () => {
        handle?.()
        this.showRow()
      },
    }))
  }
  /** Those that follow are numbered on. */
  numberOn(): void {
    // A row uses up the numbers from start to start + count - 1 in either direction: after 1 to 3
    // the next begins at 4.
    const { startNumber, count } = this.params
    this.changeParams({ startNumber: startNumber + count })
  }
}

/** Each click places a row, which is one step. */
export default class ElectricalCabinetCmd extends BaseCmd<(Placed & Cabinet)[]> {
  /**
   * `declare` narrows the type without creating a field, which could reset to undefined what the
   * base class has set.
   */
  declare jig?: ElectricalCabinetJig

  override initJig(attrs: this['attrs']) {
    return new ElectricalCabinetJig(attrs)
  }

  override onEnd(eleCabinets?: (Placed & Cabinet)[]): Promise<unknown> | undefined {
    if (!eleCabinets?.length) return undefined
    const { drawing } = this
    const made = commitChanges(this, 'ElectricalCabinetCmd', [], (transaction) => {
      const layerId = upsertLayerByAttrs(transaction, ElecLayers.CABINET)
      const textStyleId = queueTextStyle(transaction, textStyle).selId
      const look = { ...newEntityAttrs(drawing), layerId }
      // `typeName` is a separate argument of `newEntity` and must not end up among the attributes.
      // Layer and general look are shared by the cabinet and its labels.
      for (const { typeName, ...cabinet } of eleCabinets) {
        const nestedEntities = labelRecords(drawing, cabinet.customedProps, cabinet, { ...look, textStyleId })
        transaction.newEntity(typeName, { ...look, ...cabinet, nestedEntities })
      }
    })
    // Can run before the commit has finished, since the cabinets carry their numbers already.
    this.jig?.numberOn()
    return made
  }
}
