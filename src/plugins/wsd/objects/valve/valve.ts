import type { ParamField } from '#common/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { DbBaseValve, type ValveParams, valveAngle } from '#plugins/shared/pipes/valve.ts'
import { CustomTypeEnum } from '../../names.ts'
import { withFields } from '../../../shared/objects/withFields.ts'
import { leavesPipeWhole, mayStandUpright } from './symbols.ts'

export interface ValveProps extends ValveParams {
  /** What its symbol takes up without what is left free beside it. */
  initHorizontalLength?: number
  /** Beside the usual size. */
  horizontalScale: number
  verticalScale: number
  drawingRatio: number
  /** The symbol that shows it in a system diagram. */
  associateSystemId?: string
}

/** Of both directions along a pipe the one below 180 degrees, whichever way the pipe was drawn. */
export const placedAngle = (degrees: number): number => (degrees >= 180 ? degrees + 180 : degrees)

/** As much longer than its symbol a valve counts on its pipe. */
const FREE = 1.2

export const valveLibrary = { major: 'wsd', folder: 'VALVE' } as const

const fields: readonly ParamField<ValveProps>[] = [
  { field: 'horizontalScale', message: 'wsd.valve.size', kind: 'number', default: 1, min: 0.1, max: 10, step: 0.1 },
  { field: 'horizontalLength', message: 'wsd.valve.length', kind: 'number', default: 0, min: 0, max: 1e5, unit: 'mm' },
  { field: 'symbolId', message: 'wsd.valve.symbol', kind: 'symbol', default: '', library: valveLibrary },
]

/** A valve, a meter or another fitting on a pipe of a plan. */
export class DbValve extends withFields(DbBaseValve<ValveProps>) {
  static override readonly typeName: string = CustomTypeEnum.BASE_WSD_VALVE
  static override readonly defaultProps: object = { horizontalScale: 1, verticalScale: 1, drawingRatio: 100 }
  readonly fields = fields
  protected override get sizeFields(): readonly string[] {
    return ['horizontalScale', 'verticalScale']
  }

  override gapOn(line: ConnectionLine): number {
    return leavesPipeWhole(this.customedProps.symbolId) ? 0 : super.gapOn(line)
  }
  override buildTemplateEntitiesAttributes(props: ValveProps): TemplateRecord[] {
    const records = super.buildTemplateEntitiesAttributes(props)
    return leavesPipeWhole(props.symbolId) ? records.slice(0, 1) : records
  }

  /** Moved or copied onto another pipe it lies along that one. */
  override setLines(lines: readonly ConnectionLine[]): void {
    const [pipe] = lines
    const { pipeId, symbolId } = this.customedProps
    super.setLines(lines)
    if (!pipe || pipe.selId === pipeId || mayStandUpright(symbolId)) return
    const { rotate, position } = this.attrs
    const turn = placedAngle(valveAngle(pipe.axis, position)) - rotate
    if (Math.abs(Math.sin(toRadian(turn))) > 1e-6) this.rotate(toRadian(turn), position)
  }

  override editEntityByUIParams(changes: Partial<ValveProps>): void {
    const { sx } = this.attrs
    super.editEntityByUIParams(changes)
    if (changes.symbolId) this.takeOwnLength()
    else if (!changes.horizontalLength) this.resizeLength(sx)
  }
  /** Its texts are those of its symbol. Answers those that it had. */
  takeTexts(): DbEntity[] {
    const symbol = this._drawing.getSymbol(this.customedProps.symbolId) as DbSymbol | undefined
    const records = symbol?.getVisibleAnnosJson() ?? []
    const former = this.childEntities().filter(({ isText }) => isText)
    const others = this.childEntities().filter((child) => !former.includes(child))
    const texts = symbol?.getAnnosWithTypeName(records, true) ?? []
    this.setChildEntities([...this.makeChildren(texts), ...others])
    this.updateAnos(records.map(({ position, fontSize }) => ({ ...position, fontSize })))
    return former
  }
  /** As much of the pipe as its symbol is wide. */
  takeOwnLength(): void {
    const { horizontalLength: _former, ...props } = this.customedProps as ValveProps
    this.replaceAttrs({ ...this.attrs, customedProps: props })
    const horizontalLength = super.gapOn({} as ConnectionLine)
    const initHorizontalLength = horizontalLength / FREE
    this.replaceAttrs({ ...this.attrs, customedProps: { ...props, horizontalLength, initHorizontalLength } })
  }
}

export const isDbValve = (object: unknown): object is DbValve => object instanceof DbValve
