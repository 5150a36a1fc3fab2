/*
 * Registers the erase command with its two keys, its tool, its icon and its name in four
 * languages; DestroyCmd does the work.
 */
import { feature } from '#common/feature.ts'
import { DestroyCmd } from './destroyCmd.ts'

export default feature({
  commands: [{ name: 'destroy', keys: ['E', 'DELETE'], cmd: DestroyCmd }],
  tools: [{ place: 'home.modify', order: 11, item: { action: { cmd: 'destroy' } } }],
  icons: {
    destroy: 'M4 6.5h16M9 6.5v-3h6v3M6 6.5l1 14h10l1-14M10 10.5v6M14 10.5v6',
  },
  messages: { 'cmd.destroy': { en: 'Erase', cn: '删除', tw: '刪除', ru: 'Стереть' } },
})
