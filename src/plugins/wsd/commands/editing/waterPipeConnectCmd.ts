/*
 * Joins two water pipes by giving the shared connect command its kind and label.
 */
import { PipeConnectCmd } from '#plugins/shared/pipes/connecting.ts'
import { waterPipes } from '../../objects/pipe/searching.ts'

export default class WaterPipeConnectCmd extends PipeConnectCmd {
  protected readonly kind = waterPipes
  protected readonly label = 'WaterPipeConnectCmd'
}
