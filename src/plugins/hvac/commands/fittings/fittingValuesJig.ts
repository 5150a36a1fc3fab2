/*
 * Fills a panel with the values that the drawing keeps for one kind of fitting, and writes changes
 * back. `known` lays the stored values over the defaults; `onPrepare` starts from it and
 * `onParamsChanged` compares with it, so the setting is written when a value really differs.
 */
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { defaultParams, type ParamField } from '#common/program/paramFields.ts'
import type { UnitKind } from '../../names.ts'
import { getAirDuctSettingByKey, initAirDuctSetting, setAirDuctSettingDiff } from '../../settings/ductSetting.ts'
import { type FittingParams, fittingFields } from './fittingFields.ts'

/** What belongs to the user, and not to the drawing. */
const own: readonly string[] = ['editType', 'currShape', 'currSystemTypes'] satisfies (keyof FittingParams)[]
const ofDrawing = (params: object): Partial<FittingParams> =>
  Object.fromEntries(Object.entries(params).filter(([key]) => !own.includes(key)))

/** Has a panel for a kind of fittings. Its values belong to the drawing, whose next fittings begin with them. */
export abstract class FittingValuesJig<D> extends ParamsJig<FittingParams, D> {
  readonly fields: readonly ParamField<FittingParams>[]

  constructor(
    attrs: ConstructorParameters<typeof ParamsJig>[0],
    protected readonly kind: UnitKind,
  ) {
    super(attrs)
    // Has to follow `super`, as `kind` is not set on the object before that call returns.
    this.fields = fittingFields(kind)
  }

  /** In force in this drawing. */
  private get known(): Partial<FittingParams> {
    const { [this.kind]: stored } = getAirDuctSettingByKey(this.drawing, 'unitDefaultParams')
    return { ...ofDrawing(defaultParams(this.fields)), ...stored }
  }
  override onPrepare(): void {
    void initAirDuctSetting(this.drawing)
    // Values that come with the command win over the stored ones.
    this.changeParams({ ...this.known, ...this.attrs.params })
    super.onPrepare()
  }

  protected override onParamsChanged(changes: Partial<FittingParams>): void {
    if (!this.isRunning) return
    const { drawing, view, kind, known } = this
    const changed = Object.entries(ofDrawing(changes)).some(
      ([key, value]) => known[key as keyof FittingParams] !== value,
    )
    if (!changed) return
    const setting = getAirDuctSettingByKey(drawing, 'unitDefaultParams')
    // Stores the whole set of this kind and spreads the other kinds back in. A change of
    // `editType` alone doesn't get here, as `ofDrawing` drops it.
    setAirDuctSettingDiff(drawing, view, 'unitDefaultParams', { ...setting, [kind]: ofDrawing(this.params) })
  }
}
