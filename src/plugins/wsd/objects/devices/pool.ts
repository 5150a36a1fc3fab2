import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/paramFields.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { DbBaseDevice } from '#plugins/shared/pipes/device.ts'
import { isDbArchText } from '../../../arch/shared/texts/archText.ts'
import { CustomTypeEnum } from '../../names.ts'
import { amount } from './fields.ts'
import { defaultTank, tankVolumes, type TankValues, type TankVolumes } from './septicTank.ts'
import { withFields } from './withFields.ts'

export interface PoolProps extends TankValues, TankVolumes {
  buildingName: string
  /** In plan. */
  length: number
  width: number
}

const size = { min: 100, max: 100_000, unit: 'mm' }
const percent = { min: 0, max: 99.9, unit: '%' }

const fields: readonly ParamField<PoolProps>[] = [
  { field: 'buildingName', message: 'wsd.pool.name', kind: 'text', default: '1#' },
  amount('length', 'wsd.pool.length', { ...size, default: 4000 }),
  amount('width', 'wsd.pool.width', { ...size, default: 2000 }),
  amount('m', 'wsd.pool.m', { default: defaultTank.m }),
  amount('bf', 'wsd.pool.bf', { default: defaultTank.bf, max: 1, step: 0.1 }),
  amount('qw', 'wsd.pool.qw', { default: defaultTank.qw, unit: 'L' }),
  amount('tw', 'wsd.pool.tw', { default: defaultTank.tw, unit: 'h' }),
  amount('qn', 'wsd.pool.qn', { default: defaultTank.qn, unit: 'L', step: 0.1 }),
  amount('tn', 'wsd.pool.tn', { default: defaultTank.tn, unit: 'd' }),
  amount('bx', 'wsd.pool.bx', { ...percent, default: defaultTank.bx }),
  amount('bn', 'wsd.pool.bn', { ...percent, default: defaultTank.bn }),
  amount('Ms', 'wsd.pool.Ms', { default: defaultTank.Ms, max: 1, step: 0.1 }),
]

/** A septic tank in plan, with its name and what it has to hold. */
export class DbPool extends withFields(DbBaseDevice<PoolProps & { lineIds: string[] }>) {
  static override readonly typeName: string = CustomTypeEnum.POOL
  static override readonly defaultProps: object = {
    ...{ ...defaultTank, ...tankVolumes(defaultTank) },
    ...{ buildingName: '1#', length: 4000, width: 2000, lineIds: [] },
  }
  readonly fields = fields
  override get panelKey(): string {
    return 'UPDATE_POOL'
  }
  private get props(): PoolProps {
    return this.customedProps
  }

  /** In three chambers, the first as large as both others. */
  override buildTemplateEntitiesAttributes({ length, width }: PoolProps): TemplateRecord[] {
    const [x, y] = [length / 2, width / 2]
    const wall = (from: number, to: number): TemplateRecord => ({
      typeName: ObjectNameEnum.Line,
      ...{ x1: from, y1: -y, x2: to, y2: y },
    })
    const side = (at: number): TemplateRecord => ({
      typeName: ObjectNameEnum.Line,
      ...{ x1: -x, y1: at, x2: x, y2: at },
    })
    return [side(-y), side(y), wall(-x, -x), wall(x, x), wall(0, 0), wall(x / 2, x / 2)]
  }

  /** The middle, and a corner that sets the size. */
  override getRelativeGripPoints(): GripPoint[] {
    const { length, width } = this.props
    return [
      { x: 0, y: 0 },
      { x: length / 2, y: width / 2 },
    ]
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    if (index === 0) {
      super.moveGripPointsAt(0, newPos)
      return
    }
    const { x, y } = this.toOwnFrame(newPos)
    const [length, width] = [x, y].map((half) => Math.max(size.min, 2 * Math.abs(half)))
    this.editEntityByUIParams({ length, width })
  }

  /** Scaled, it has another size. */
  protected override writePlacement(place: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean) {
    super.writePlacement(place, tf, skipChangedKeys)
    const { sx, sy } = this.attrs
    const { length, width } = this.props
    if (Math.abs(sx) === 1 && Math.abs(sy) === 1) return
    const customedProps = { ...this.props, length: length * Math.abs(sx), width: width * Math.abs(sy) }
    this.replaceAttrs({ ...this.attrs, sx: Math.sign(sx), sy: Math.sign(sy), customedProps }, skipChangedKeys)
  }

  override editEntityByUIParams(changes: Partial<PoolProps>): void {
    const values = { ...this.props, ...changes }
    super.editEntityByUIParams({ ...changes, ...tankVolumes(values) })
    const { buildingName, totalVolume3 } = this.props
    const contents = [buildingName, `${totalVolume3} m³`]
    const texts = this.childEntities().filter(isDbArchText)
    for (const [i, text] of texts.slice(0, 2).entries()) text.replaceAttrs(text.withContent(contents[i]))
    this.clearCaches()
  }
}
