import { feature } from '#common/feature.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { CreateAnnotationCmd } from './createAnnotationCmd.ts'
import { UpdateAnnotationCmd } from './updateAnnotationCmd.ts'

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
  messages: {
    'cmd.createAnnotation': { en: 'Single-line text', cn: '单行文字', tw: '單行文字', ru: 'Однострочный текст' },
    'cmd.updateAnnotation': {
      en: 'Edit texts of a block',
      cn: '编辑块中的文字',
      tw: '編輯圖塊中的文字',
      ru: 'Изменить тексты блока',
    },
  },
})
