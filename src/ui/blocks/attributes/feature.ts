/*
 * Registers the two attribute dialogs with their texts and binds the one for a new attribute to
 * its command. The components are imported by functions, so their code is loaded when a panel is
 * asked for. The panel for the looks is registered without a command binding here.
 */
import { CmdName } from '#commands/framework/cmdName.ts'
import { feature } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { bindDialog } from '../../kit/dialogs/bindDialog.ts'

/**
 * `ANNO_CREATE` must match the panel key given to `bindDialog` below, and `attributeLooks` the key
 * that its component adds to `PanelInputs`.
 */
export default feature({
  panels: { ANNO_CREATE: () => import('./AttributeDialog.tsx'), attributeLooks: () => import('./AttributeLooks.tsx') },
  // `bindDialog` returns a function that takes the app. It is called by hand here because
  // `isExternalCmd` needs `app` in its closure.
  init(app: VelmoraApp) {
    // The drawing is read inside the predicate, at the time of the question, since it may be
    // absent or another one by then. Without a drawing the answer is false.
    bindDialog(
      CmdName.CREATE_ANNO,
      'ANNO_CREATE',
      {},
      {
        // Elsewhere the command writes a text where it is to stand.
        isExternalCmd: () => Boolean(app.drawing?.editingBlockRef),
        // `annotation` is the key under which `AttributeDialog` puts its record in the answer, so
        // both must be renamed together. Missing attributes count as false.
        checkAttrs: ({ attrs }) => Boolean(attrs?.annotation),
      },
    )(app)
  },
  messages: {
    'attribute.new': { en: 'Attribute of the block', cn: '块属性', tw: '圖塊屬性', ru: 'Атрибут блока' },
    'attribute.looks': { en: 'Look of the texts', cn: '文字外观', tw: '文字外觀', ru: 'Вид текстов' },
    'attribute.oblique': { en: 'Slant', cn: '倾斜角度', tw: '傾斜角度', ru: 'Наклон' },
    'attribute.backwards': { en: 'Backwards', cn: '反向', tw: '反向', ru: 'Зеркально' },
    'attribute.upsideDown': { en: 'Upside down', cn: '颠倒', tw: '顛倒', ru: 'Перевёрнут' },
    'attribute.value': { en: 'Value', cn: '值', tw: '值', ru: 'Значение' },
    'attribute.style': { en: 'Text style', cn: '文字样式', tw: '文字樣式', ru: 'Стиль текста' },
    'attribute.left': { en: 'Left', cn: '左', tw: '左', ru: 'Слева' },
    'attribute.middle': { en: 'Middle', cn: '中', tw: '中', ru: 'По центру' },
    'attribute.right': { en: 'Right', cn: '右', tw: '右', ru: 'Справа' },
    'attribute.more': { en: 'In the drawing', cn: '在图中', tw: '在圖中', ru: 'На чертеже' },
    'attribute.visible': { en: 'Visible', cn: '可见', tw: '可見', ru: 'Виден' },
    'attribute.locked': { en: 'Stays in its place', cn: '锁定位置', tw: '鎖定位置', ru: 'Не сдвигать' },
    'noun.blockAnnoCreator.nonEmptyError': {
      en: 'An attribute needs a name.',
      cn: '属性名称不能为空。',
      tw: '屬性名稱不能為空。',
      ru: 'Атрибуту нужно имя.',
    },
    'systemMark.drawing': { en: 'name of the drawing', cn: '图纸名称', tw: '圖紙名稱', ru: 'название чертежа' },
    'systemMark.date': { en: 'date of the last change', cn: '最后修改日期', tw: '最後修改日期', ru: 'дата изменения' },
    'systemMark.scale': { en: 'scale', cn: '比例', tw: '比例', ru: 'масштаб' },
    'systemMark.author': { en: 'owner', cn: '所有者', tw: '擁有者', ru: 'владелец' },
    'systemMark.version': { en: 'revision', cn: '修订号', tw: '修訂號', ru: 'номер изменения' },
  },
})
