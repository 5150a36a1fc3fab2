/*
 * Gives the shared standpipe what is particular to water: the system labels, and a prefix made
 * from the settings of a pipe type.
 */
import { DbStandpipe } from '#plugins/shared/standpipe/standpipe.ts'
import { WaterType } from '../../names.ts'
import { getPipelineProps } from '../../settings/pipelineSetting.ts'
import { systemLabels } from '../../settings/translated.ts'

/** A standpipe for water. */
export class DbWsdStandpipe extends DbStandpipe {
  static override readonly typeName: string = WaterType.WSD_STANDPIPE

  protected override get systems() {
    return systemLabels
  }
  override prefixOf(type: string): string | undefined {
    const { dimCode } = getPipelineProps(type, this._drawing) ?? {}
    // A dimCode of "J" gives "JL"; a type without settings gives undefined, not "undefinedL".
    return dimCode && `${dimCode}L`
  }
}

export const isWsdStandpipe = (object: unknown): object is DbWsdStandpipe => object instanceof DbWsdStandpipe
