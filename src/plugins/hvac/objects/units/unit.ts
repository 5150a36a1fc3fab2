/*
 * Defines the indoor and outdoor units, their panel fields and the way their values depend on each
 * other. An edit from the panel is fed change by change through linkUnit, which keeps symbol,
 * model and capacity in step by looking them up in the model tables. What differs from the earlier
 * values in the end goes to the base class. Outdoor units share one table, whereas indoor units
 * have one for each symbol name.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { amount, heightField, rotateField, symbolField } from '#plugins/shared/objects/fields.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { HvacType, HavcFolderNameEnum } from '../../names.ts'
import { indoorUnitsDatas, modelsOf, outdoorUnitsData, type UnitModel } from './models.ts'

export interface UnitProps {
  /** The name of its symbol, by which indoor units have their models. */
  unitName: string
  /** The model. */
  type: string
  /** Its cooling capacity in kilowatts. */
  coldEquivalent: number
  /** Metres. */
  elevation: number
}
/**
 * The symbol is edited along with the properties but isn't one of them.
 */
export type UnitValues = UnitProps & { symbolId: string }

/** The model and its capacity: whichever is chosen, the other one follows. */
const modelFields = (models: readonly UnitModel[], when?: (values: UnitValues) => boolean): ParamField<UnitValues>[] =>
  (['type', 'coldEquivalent'] as const).map((field) => ({
    ...{ field, message: `hvac.unit.${field}`, kind: 'select', default: models[0][field], when },
    options: models.map((model) => ({ value: model[field] })),
  }))

/**
 * Asks for indoor models, as the fields of indoor units alone use it.
 */
const isOwn = ({ unitName }: UnitValues) => !modelsOf(true, unitName).length

export const outdoorUnitFields: readonly ParamField<UnitValues>[] = [
  symbolField('hvac', HavcFolderNameEnum.OutdoorUnit),
  ...modelFields(outdoorUnitsData),
  heightField,
]
/**
 * There is a pair of model fields for each symbol name, and the condition lets through the pair of
 * the current one. A symbol without models gets free text and a free number instead.
 */
export const indoorUnitFields: readonly ParamField<UnitValues>[] = [
  symbolField('hvac', HavcFolderNameEnum.IndoorUnit),
  ...Object.entries(indoorUnitsDatas).flatMap(([name, models]) =>
    modelFields(models, ({ unitName }) => unitName === name),
  ),
  { field: 'type', message: 'hvac.unit.type', kind: 'text', default: '', when: isOwn },
  { ...amount('coldEquivalent', 'hvac.unit.coldEquivalent', { max: 10_000, unit: 'kW' }), when: isOwn },
  heightField,
]

/** How the other values follow one that was changed. `name` is that of the chosen symbol. */
export function linkUnit<P extends UnitValues>(
  isIndoor: boolean,
  before: P,
  [field, value]: readonly [field: string, value: unknown],
  name = '',
): P {
  const next = { ...before, [field]: value }
  if (field === 'symbolId' && isIndoor) next.unitName = name
  // A new symbol matters if it brings another name or if no model was set yet. Outdoor units keep
  // their name, so for them the second case alone applies.
  const isOther = field === 'symbolId' && (next.unitName !== before.unitName || !before.type)
  if (!isOther && field !== 'type' && field !== 'coldEquivalent') return next
  const models = modelsOf(isIndoor, next.unitName)
  // A symbol of somebody's own is no model that can be bought.
  if (isOther && !models.length && modelsOf(isIndoor, before.unitName).some(({ type }) => type === before.type))
    return { ...next, type: '', coldEquivalent: 0 }
  // After a change of symbol the capacity is what carries over: VC-28 with 2.8 kW becomes VD-28
  // for a ducted unit.
  const key = field === 'type' ? 'type' : 'coldEquivalent'
  // Compared as text, so '12.5' finds 12.5. If a new symbol has no model of that capacity, its
  // first one is taken: 14 kW leads to VD-22. A typed value without a match stays as typed.
  const model = models.find((one) => String(one[key]) === String(next[key])) ?? (isOther ? models[0] : undefined)
  return model ? { ...next, type: model.type, coldEquivalent: model.coldEquivalent } : next
}

/** Part of a split air conditioner: a symbol in its real size, with its back upwards. */
abstract class DbUnit extends withFields(DbCustomBlockEntity<UnitProps>) {
  static override readonly defaultProps: object = { unitName: '', type: '', coldEquivalent: 0, elevation: 0 }
  protected abstract readonly isIndoor: boolean
  override get panelKey(): string {
    return 'hvacUnitPanel'
  }

  override editEntityByUIParams(changes: Record<string, unknown>): void {
    const before = this.panelValues()
    // Starts as the same object as before, which stays intact because linkUnit returns copies.
    let next = before as unknown as UnitValues & Record<string, unknown>
    for (const change of Object.entries(changes)) {
      const [field, value] = change
      const name = field === 'symbolId' ? this._drawing.getSymbol(value as string)?.attrs.description : undefined
      // Skips what an earlier change has already brought about: after type 'VO-125' the capacity
      // is 12.5, and a change to 12.5 has nothing left to do.
      if (value !== next[field]) next = linkUnit(this.isIndoor, next, change, name as string | undefined)
    }
    // Includes values that merely followed, such as the capacity of a newly chosen model.
    super.editEntityByUIParams(Object.fromEntries(Object.entries(next).filter(([key, value]) => value !== before[key])))
  }
}

export class DbOutdoorUnit extends DbUnit {
  static override readonly typeName: string = HvacType.OUTDOORUNIT
  protected readonly isIndoor = false
  readonly fields = [...outdoorUnitFields, rotateField]
}
export class DbIndoorUnit extends DbUnit {
  static override readonly typeName: string = HvacType.INDOORUNIT
  protected readonly isIndoor = true
  readonly fields = [...indoorUnitFields, rotateField]
}
