/*
 * Registers the commands that create a text of one line and edit the texts of a block, together
 * with their keys, tool buttons, icons and messages in four languages. Editing also declares the
 * types it applies to: block references, frames and devices.
 */
import { feature } from '#common/feature.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { CreateAnnotationCmd } from './createAnnotationCmd.ts'
import { UpdateAnnotationCmd } from './updateAnnotationCmd.ts'

/**
 * The command name ties the entries together: the tools start it, the icons use it as key, and the
 * messages put cmd. before it. Renaming a command means changing all of these.
 */
export default feature({
  commands: [
    { name: 'createAnnotation', keys: ['DT'], cmd: CreateAnnotationCmd },
    {
      name: 'updateAnnotation',
      keys: ['ATE'],
      cmd: UpdateAnnotationCmd,
      spec: { edits: [ObjectNameEnum.BlockReference, ObjectNameEnum.Frame, ObjectNameEnum.Device] },
    },
  ],
  tools: [
    { place: 'annotate.text', order: 2, item: { action: { cmd: 'createAnnotation' }, iconSize: 24 } },
    { place: 'annotate.text', order: 4, item: { action: { cmd: 'updateAnnotation' } } },
  ],
  icons: {
    createAnnotation: 'M7 5h10M12 5v11M4 20h16',
    updateAnnotation: 'M10 20H4V4h16v5M8 8h7M11.5 8v6M13.5 20.5l.5-3 5-5 2 2-5 5z',
  },
  messages: {
    'cmd.createAnnotation': { en: 'Single-line text', cn: '单行文字', tw: '單行文字', ru: 'Однострочный текст' },
    'cmd.createAnnotation.position': {
      en: 'Specify where the text stands',
      cn: '指定文字位置',
      tw: '指定文字位置',
      ru: 'Укажите место текста',
    },
    'cmd.updateAnnotation': {
      en: 'Edit texts of a block',
      cn: '编辑块中的文字',
      tw: '編輯圖塊中的文字',
      ru: 'Изменить тексты блока',
    },
  },
})
