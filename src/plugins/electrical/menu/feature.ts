import { feature } from '#common/feature.ts'
import { ELECTRICAL } from '../names.ts'
import { electricTool } from './bar.ts'

/** Tools that every discipline has, with the symbols and layers of this one. */
export default feature({
  tools: [electricTool('devices', 'makeDevice', { subType: ELECTRICAL })],
})
