/*
 * Registers the command for the drawing scale together with its dialog, tools, icon and texts.
 */
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { feature } from '#common/feature.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

/**
 * The name 'frameSetting' ties the parts together: the command, the panel, both arguments of
 * bindDialog, the actions of the tools and the icon use it, so it has to change in all of them at
 * once. The dialog is imported only when its panel function is called. Its labels and its warning
 * are looked up by the message keys below, so a renamed key must be renamed in the dialog too.
 */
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
      en: 'The scale at which the drawing is printed. Texts, symbols and dimensions are made for it.',
      cn: '图纸的打印比例，文字、符号和标注按此绘制。',
      tw: '圖紙的列印比例，文字、符號和標註按此繪製。',
      ru: 'Масштаб, в котором чертёж печатается. Для него делаются тексты, знаки и размеры.',
    },
    'step.frameSetting': { en: 'Drawing scale', cn: '图框比例', tw: '圖框比例', ru: 'Масштаб чертежа' },
    'frameSetting.scale': { en: 'Scale', cn: '比例', tw: '比例', ru: 'Масштаб' },
    'frameSetting.applyToDimension': {
      en: 'Dimensions follow it',
      cn: '标注随之缩放',
      tw: '標註隨之縮放',
      ru: 'Размеры следуют за ним',
    },
    'frameSetting.wrong': {
      en: 'Write it as 1:100.',
      cn: '请按 1:100 的格式输入。',
      tw: '請依 1:100 的格式輸入。',
      ru: 'Введите в виде 1:100.',
    },
  },
})
