/*
 * Registers the ray command under the key RAY, with its tool button, icon and name in four
 * languages.
 */
import { feature } from '#common/feature.ts'
import { DrawRayCmd } from './drawRayCmd.ts'

export default feature({
  commands: [{ name: 'drawRay', keys: ['RAY'], cmd: DrawRayCmd }],
  tools: [{ place: 'home.draw', order: 12, item: { action: { cmd: 'drawRay' } } }],
  icons: {
    drawRay: 'M3.5 18.5h2v2h-2zM5.5 18.5 20 4M14.5 4H20v5.5',
  },
  messages: { 'cmd.drawRay': { en: 'Ray', cn: '射线', tw: '射線', ru: 'Луч' } },
})
