import { feature } from '#common/feature.ts'
import { DestroyCmd } from './destroyCmd.ts'

export default feature({
  commands: [{ name: 'destroy', keys: ['E'], cmd: DestroyCmd }],
  messages: { 'cmd.destroy': { en: 'Erase', cn: '删除', tw: '刪除', ru: 'Стереть' } },
})
