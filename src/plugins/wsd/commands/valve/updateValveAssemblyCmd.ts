import UpdateWaterObjectCmd from '../editObject/updateWaterObjectCmd.ts'

export default class UpdateValveAssemblyCmd extends UpdateWaterObjectCmd {
  protected override readonly label = 'UpdateValveAssemblyCmd'
}
