/*
 * Adds the two line sizes of refrigerant to the shared standpipe. The sizes live among the custom
 * properties of the object, where the label text, the property rows and the setters all read or
 * write them. pipeDim joins both into a label and parses an edited label back, while
 * getPropertyByKey and setProperty handle one size at a time and leave other keys to the base
 * class.
 */
import { aboveZero } from '#database/entities/base/propertyRows.ts'
import type { EditEntityAttrs } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { DbStandpipe, type StandpipeProps } from '#plugins/shared/standpipe/standpipe.ts'
import { HvacType } from '../../names.ts'
import { getPipelineProps } from '../../settings/pipelineSetting.ts'
import { systemLabels } from './properties.ts'

/** Outer diameters of the two lines of a refrigerant pipe. */
export interface RefrigerantSize {
  liquidPipe?: number
  gasPipe?: number
}

/** "∅6.35, ∅12.7" */
export const refrigerantText = ({ liquidPipe, gasPipe }: RefrigerantSize): string | undefined =>
  liquidPipe && gasPipe ? `∅${liquidPipe}, ∅${gasPipe}` : undefined

const sizes = ['liquidPipe', 'gasPipe'] as const
const isSize = (name: string): name is (typeof sizes)[number] => (sizes as readonly string[]).includes(name)
/**
 * Cuts 'Pipe' off the name for the message: liquidPipe is labelled by hvac.pipe.liquid.
 */
const rows: PropertyGroup = {
  groupIntlId: 'hvac.pipe.refrigerant',
  items: sizes.map((name) => ({ name, intlId: `hvac.pipe.${name.replace('Pipe', '')}`, kind: 'number', ...aboveZero })),
}

/** A standpipe for water, condensate or refrigerant. */
export class DbHvacStandpipe extends DbStandpipe {
  static override readonly typeName: string = HvacType.HVAC_STANDPIPE

  /**
   * The same custom properties, merely typed with the two sizes.
   */
  private get refrigerant(): RefrigerantSize {
    return this.customedProps as StandpipeProps & RefrigerantSize
  }
  /** What its label says in place of the diameter. */
  get pipeDim(): string | undefined {
    return refrigerantText(this.refrigerant)
  }
  /** As somebody wrote it in the label; what doesn't name both stays as it was. */
  set pipeDim(text: string | undefined) {
    // Takes the first two numbers and ignores the rest: '∅6.35, ∅12.7' gives 6.35 and 12.7.
    const [liquidPipe, gasPipe] = (text?.match(/\d+(?:\.\d+)?/g) ?? []).map(Number)
    if (liquidPipe && gasPipe) this.writeSizes({ liquidPipe, gasPipe })
  }
  private writeSizes(changes: RefrigerantSize): void {
    this.write(changes as Partial<StandpipeProps>)
  }

  protected override get systems() {
    return systemLabels
  }
  override prefixOf(type: string): string | undefined {
    const { dimCode } = getPipelineProps(type, this._drawing) ?? {}
    // A code of 'N' would give 'NL'; without a code there is no prefix.
    return dimCode && `${dimCode}L`
  }

  override getEditEntityAttrs(): EditEntityAttrs {
    return { cmdKey: 'updateHvacStandpipe' }
  }
  override getProperty(): PropertyGroup[] {
    // The rows appear once both sizes are set, as pipeDim is undefined until then.
    return [...super.getProperty(), ...(this.pipeDim ? [rows] : [])]
  }
  override getPropertyByKey(key: string): unknown {
    return isSize(key) ? this.refrigerant[key] : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    // Zero, negative numbers and text that is no number are dropped without a change.
    if (!isSize(key)) super.setProperty(key, value)
    else if (Number(value) > 0) this.writeSizes({ [key]: Number(value) })
  }
}

export const isDbHvacStandpipe = (object: unknown): object is DbHvacStandpipe => object instanceof DbHvacStandpipe
