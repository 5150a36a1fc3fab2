import { disciplines } from '#common/disciplines.ts'
import { feature } from '#common/feature.ts'
import { commonTools } from '../../shared/menu/borrowed.ts'
import { DlgKeyEnum } from '../names.ts'

/** The bar of ventilation drawings beside its own commands. */
export default feature({
  tools: commonTools('left.hvac', disciplines.hvac.subType, 'hvac', DlgKeyEnum.HVAC_MAKE_DEVICE),
})
