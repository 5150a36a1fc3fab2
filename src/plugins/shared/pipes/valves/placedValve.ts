import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { withFields } from '../../objects/withFields.ts'
import type { ConnectionLine } from '../../lines/contacts.ts'
import { DbBaseValve, type ValveParams, valveAngle } from '../valve.ts'

export interface PlacedValveProps extends ValveParams {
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

/** What is asked of a placed one beside its symbol. */
export const placedValveFields: readonly ParamField<PlacedValveProps>[] = [
  { field: 'horizontalScale', message: 'word.size', kind: 'number', default: 1, min: 0.1, max: 10, step: 0.1 },
  { field: 'horizontalLength', message: 'wsd.valve.length', kind: 'number', default: 0, min: 0, max: 1e5, unit: 'mm' },
]

/** A valve, a meter or another fitting on a pipe of a plan, as large and as turned as somebody put it. */
export abstract class DbPlacedValve extends withFields(DbBaseValve<PlacedValveProps>) {
  static override readonly defaultProps: object = { horizontalScale: 1, verticalScale: 1, drawingRatio: 100 }

  /** A symbol that stands on its pipe or hangs from it may as well stay upright in the drawing. */
  mayStandUpright(_symbolId?: string): boolean {
    return false
  }
  /** The pipe runs on below some symbols. */
  protected leavesPipeWhole(_symbolId?: string): boolean {
    return false
  }
  protected override get sizeFields(): readonly string[] {
    return ['horizontalScale', 'verticalScale']
  }

  override gapOn(line: ConnectionLine): number {
    return this.leavesPipeWhole(this.customedProps.symbolId) ? 0 : super.gapOn(line)
  }
  override buildTemplateEntitiesAttributes(props: PlacedValveProps): TemplateRecord[] {
    const records = super.buildTemplateEntitiesAttributes(props)
    return this.leavesPipeWhole(props.symbolId) ? records.slice(0, 1) : records
  }

  /** Moved or copied onto another pipe it lies along that one. */
  override setLines(lines: readonly ConnectionLine[]): void {
    const [pipe] = lines
    const { pipeId, symbolId } = this.customedProps
    super.setLines(lines)
    if (!pipe || pipe.selId === pipeId || this.mayStandUpright(symbolId)) return
    const { rotate, position } = this.attrs
    const turn = placedAngle(valveAngle(pipe.axis, position)) - rotate
    if (Math.abs(Math.sin(toRadian(turn))) > 1e-6) this.rotate(toRadian(turn), position)
  }

  override editEntityByUIParams(changes: Partial<PlacedValveProps>): void {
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
    const { horizontalLength: _former, ...props } = this.customedProps as PlacedValveProps
    this.replaceAttrs({ ...this.attrs, customedProps: props })
    const horizontalLength = super.gapOn({} as ConnectionLine)
    const initHorizontalLength = horizontalLength / FREE
    this.replaceAttrs({ ...this.attrs, customedProps: { ...props, horizontalLength, initHorizontalLength } })
  }
}
