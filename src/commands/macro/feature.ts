import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'tips.macro.unreadable': {
      en: 'This is no macro script.',
      cn: '无法读取此宏脚本。',
      tw: '無法讀取此巨集指令碼。',
      ru: 'Это не макрос.',
    },
    'tips.macro.unknown': {
      en: 'The macro asks for “{A}”, which is not available here.',
      cn: '宏需要“{A}”，但此处不可用。',
      tw: '巨集需要「{A}」，但此處無法使用。',
      ru: 'Макросу нужна команда «{A}», которой здесь нет.',
    },
  },
})
