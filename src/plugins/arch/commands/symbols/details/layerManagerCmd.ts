/*
 * Runs the mechanical layer manager under the module key ARCH; everything else is inherited.
 */
import MechanicalLayerManagerCmd from '#commands/layer/mechanicalLayerManagerCmd.ts'
import { moduleKey } from '#common/program/moduleKey.ts'

/** The layer standards of buildings. */
export default class ALayerManagerCmd extends MechanicalLayerManagerCmd {
  protected override readonly moduleId = moduleKey.ARCH
}
