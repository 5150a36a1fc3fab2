/*
 * Registers the command that opens an entity's own editor, with its title in four languages.
 */
import { feature } from '#common/feature.ts'
import { EditEntityCmd } from './editEntityCmd.ts'

export default feature({
  commands: [{ name: 'editEntity', internal: true, cmd: EditEntityCmd }],
  messages: { 'cmd.editEntity': { en: 'Edit object', cn: '编辑对象', tw: '編輯物件', ru: 'Изменить объект' } },
})
