/*
 * Registers vertex editing as an internal command, with its title in four languages.
 */
import { feature } from '#common/feature.ts'
import { VertexEditorCmd } from './vertexEditorCmd.ts'

export default feature({
  commands: [{ name: 'vertexEditor', internal: true, cmd: VertexEditorCmd }],
  messages: {
    'cmd.vertexEditor': { en: 'Edit vertex', cn: '编辑顶点', tw: '編輯頂點', ru: 'Изменить вершину' },
  },
})
