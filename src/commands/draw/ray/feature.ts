import { feature } from '#common/feature.ts'
import { DrawRayCmd } from './drawRayCmd.ts'

export default feature({
  commands: [{ name: 'drawRay', keys: ['RAY'], cmd: DrawRayCmd }],
  messages: { 'cmd.drawRay': { en: 'Ray', cn: '射线', tw: '射線', ru: 'Луч' } },
})
