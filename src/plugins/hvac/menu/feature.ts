import { disciplines } from '#common/disciplines.ts'
import { feature } from '#common/feature.ts'
import { commonTools } from '../../shared/menu/borrowed.ts'

/** The bar of ventilation drawings beside its own commands. */
export default feature({ tools: commonTools('left.hvac', disciplines.hvac.subType, 'hvac') })
