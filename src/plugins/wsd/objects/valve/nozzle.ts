/*
 * Puts a sprinkler head on pipes as a symbol at which they end. The fields describe its panel,
 * while the getters tell the base class which of the props size it, mirror it and open a gap in
 * the pipe. Once initialized, it also makes the drawing watch chains of dimensions, so that those
 * between sprinklers and a wall are measured anew when the wall turns.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import { angleItem } from '#database/entities/base/propertyRows.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { watchMeasured } from '#database/entities/dimension/following.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { WaterType } from '../../names.ts'
import { heightField, rotateField, symbolField, yesNo } from '../../../shared/objects/fields.ts'
import { DbSymbolDevice } from '../../../shared/objects/symbolDevice.ts'
import { followNozzleSizes } from './nozzleSizes.ts'

/** Stored, so they stay as they are. */
export const NozzleStyleEnum = { Close: 'close', Open: 'open', Side: 'side', SideWall: 'sideWall' } as const
export type NozzleStyle = (typeof NozzleStyleEnum)[keyof typeof NozzleStyleEnum]

/**
 * The values are what a sprinkler keeps, the keys serve to find the message: "上下喷" is shown
 * through wsd.nozzle.UpBelow. Changing a value would leave existing sprinklers with one that
 * matches no option.
 */
export const ConnectModeEnum = {
  Up: '上喷',
  Below: '下喷',
  UpBelow: '上下喷',
  WaterSpray: '水喷雾',
  VerticalWaterCurtain: '直立型水幕',
  SaggingWaterCurtain: '下垂型水幕',
} as const
export type ConnectMode = (typeof ConnectModeEnum)[keyof typeof ConnectModeEnum]

export interface NozzleProps {
  style: NozzleStyle
  /**
   * Has no entry in defaultProps, so code that reads it must expect undefined, even though the
   * panel field has a default.
   */
  connectMode?: ConnectMode
  pipeIds: string[]
  /** At which it is drawn. */
  relativeDrawingRatio: number
  horizontallyMirror: boolean
  verticallyMirror: boolean
  /** Whether the pipe is left out below it. */
  shelterPipe: boolean
  /** Metres. */
  elevation: number
}

const fields: readonly ParamField<NozzleProps & { symbolId: string; rotate: number }>[] = [
  {
    ...{ field: 'style', message: 'wsd.nozzle.style', kind: 'select', default: NozzleStyleEnum.Close },
    options: Object.values(NozzleStyleEnum).map((value) => ({ value, message: `wsd.nozzle.${value}` })),
  },
  {
    ...{ field: 'connectMode', message: 'wsd.nozzle.connectMode', kind: 'select', default: ConnectModeEnum.Below },
    options: Object.entries(ConnectModeEnum).map(([key, value]) => ({ value, message: `wsd.nozzle.${key}` })),
  },
  heightField,
  yesNo('horizontallyMirror', 'wsd.pipe.brokenPipeSymbol.flipLR'),
  yesNo('verticallyMirror', 'wsd.pipe.brokenPipeSymbol.flipUD'),
  rotateField,
  { field: 'relativeDrawingRatio', message: 'wsd.jl.scale', kind: 'number', default: 125, min: 1, max: 10_000 },
  yesNo('shelterPipe', 'wsd.jl.shieldingLine'),
  symbolField('wsd', '喷头'),
]

/** A sprinkler head. The pipes on which it is put end at it. */
export class DbNozzle extends DbSymbolDevice {
  static override readonly typeName: string = WaterType.Nozzle
  static override readonly lineField = 'pipeIds[]'
  /**
   * The same path as lineField; the two have to change together.
   */
  static override readonly refs: readonly RefPath[] = lineRefs('pipeIds[]')
  static override readonly defaultProps: object = {
    ...{ style: NozzleStyleEnum.Close, pipeIds: [], relativeDrawingRatio: 125, elevation: 0 },
    ...{ horizontallyMirror: false, verticallyMirror: false, shelterPipe: false },
  }
  readonly fields = fields
  protected override get sizeFields(): readonly string[] {
    return ['relativeDrawingRatio']
  }
  protected override get flipFields(): readonly [string, string] {
    return ['horizontallyMirror', 'verticallyMirror']
  }

  override onInitialized(): void {
    super.onInitialized()
    // Chains go with walls first.
    watchMeasured(this._drawing, false)
    // Comes after watchMeasured because it compares the points of a chain with the wall as it now
    // stands, and those points must have followed their objects by then.
    this._drawing.followers.add(followNozzleSizes, 'notes')
  }
  override beforeSetAttrs(record: CustomAttrs): CustomAttrs {
    const filled = super.beforeSetAttrs(record)
    const { style, pipeIds } = filled.customedProps
    // An empty style counts as missing and becomes closed, whereas an empty list of pipes is kept
    // as it is. Props that have both pass through untouched.
    if (!style || !pipeIds)
      filled.customedProps = { ...filled.customedProps, style: style || NozzleStyleEnum.Close, pipeIds: pipeIds ?? [] }
    return filled
  }

  override get isParting(): boolean {
    return true
  }
  /**
   * The pipes end at the sprinkler either way; this decides how much of them is left out. A symbol
   * 300 wide leaves a gap of 300 with shelterPipe set, and 0 without it.
   */
  override gapOn(): number {
    return (this.customedProps as NozzleProps).shelterPipe ? this.symbolWidth : 0
  }

  /** It shows no coordinates, which are those of its pipe. */
  override getProperty(): PropertyGroup[] {
    const groups = super.getProperty()
    const { groupIntlId, items } = groups[groups.length - 1]
    // The row for the turn goes in just before the drawing scale: with the scale at 4, the turn
    // takes 4 and the scale moves to 5. Were that row missing, the -1 would put the turn before
    // the last row.
    const at = items.findIndex(({ name }) => name === 'relativeDrawingRatio')
    // Keeps the first and the last group; whatever lies between them is dropped.
    return [groups[0], { groupIntlId, items: items.toSpliced(at, 0, angleItem('rotate', 'word.turn')) }]
  }

  /** All but its pipes and its direction, from another one only. */
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    if (!isDbNozzle(baseModel)) return
    super.format(baseModel, options)
    // Taking these two out leaves the rest in looks. With them, this sprinkler would be tied to
    // the pipes of the other one and turned like it.
    const { pipeIds: _its, rotate: _direction, ...looks } = baseModel.panelValues()
    // Written the way an edit in the panel is, so the values have to be those of panelValues, not
    // raw props.
    this.editEntityByUIParams(looks)
  }
}

export const isDbNozzle = (object: unknown): object is DbNozzle => object instanceof DbNozzle
