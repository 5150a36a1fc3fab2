/*
 * Ties the shared valve jig to water pipes, the stored water valve type and the choice of symbols
 * by folder.
 */
import { PlacedValveJig } from '#plugins/shared/pipes/valves/placedValveJig.ts'
import { WaterType } from '../../names.ts'
import { waterPipes } from '../../objects/pipe/searching.ts'
import { type ValveChoice, valveChoice } from './symbolGroups.ts'

/** Puts valves on water pipes. */
export class ValveAssemblyJig extends PlacedValveJig<ValveChoice> {
  override readonly fields = valveChoice
  protected readonly valveType = WaterType.BASE_WSD_VALVE
  protected readonly kind = waterPipes
}
