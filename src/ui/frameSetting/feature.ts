import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

export default feature({
  commands: [{ name: 'frameSetting', keys: ['FSC'], cmd: DialogCmd }],
  panels: { frameSetting: () => import('./FrameSettingDialog.tsx') },
  init: bindDialog('frameSetting', 'frameSetting'),
  tools: [
    { place: 'annotate.dimension', order: 90, item: { action: { cmd: 'frameSetting' } } },
    { place: 'layout', order: 90, item: { action: { cmd: 'frameSetting' } } },
  ],
  icons: { frameSetting: 'M3.5 4.5h17v15h-17zM12 15h8.5M12 15v4.5M6.5 12v-5h5M6.5 7l5 5' },
  messages: {
    'cmd.frameSetting': { en: 'Drawing scale', cn: '图框比例', tw: '圖框比例', ru: 'Масштаб чертежа' },
    'cmd.frameSetting.help': {
      en: 'The scale of the title block, with which the texts of dimensions grow.',
      cn: '设置图框比例，标注文字随之缩放。',
      tw: '設定圖框比例，標註文字隨之縮放。',
      ru: 'Масштаб рамки, с которым растут тексты размеров.',
    },
    'step.frameSetting': { en: 'Drawing scale', cn: '图框比例', tw: '圖框比例', ru: 'Масштаб чертежа' },
    'frameSetting.scale': { en: 'Scale', cn: '比例', tw: '比例', ru: 'Масштаб' },
    'frameSetting.applyToDimension': {
      en: 'Dimensions grow by it',
      cn: '标注按此比例放大',
      tw: '標註按此比例放大',
      ru: 'Увеличивать размеры',
    },
    'frameSetting.wrong': {
      en: 'Write it as 1:100.',
      cn: '请按 1:100 的格式输入。',
      tw: '請依 1:100 的格式輸入。',
      ru: 'Введите в виде 1:100.',
    },
  },
})
