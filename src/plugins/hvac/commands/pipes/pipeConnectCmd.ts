/*
 * Joins two picked HVAC pipes by running the shared connecting command on `hvacPipes`.
 */
import { PipeConnectCmd } from '#plugins/shared/pipes/connecting.ts'
import { hvacPipes } from '../../objects/pipes/searching.ts'

export default class HvacPipeConnectCmd extends PipeConnectCmd {
  protected readonly kind = hvacPipes
  protected readonly label = 'hvacWaterPipeConnect'
}
