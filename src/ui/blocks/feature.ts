/*
 * Registers the dialogs for creating, inserting and editing blocks, binds each to its command and
 * brings their texts. A binding joins a command name to a panel key, and the panel key leads to a
 * component that is imported on demand. Only the creating command has its own test of whether its
 * attributes are complete.
 */
import { feature } from '#common/feature.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { bindDialog } from '../kit/dialogs/bindDialog.ts'

/**
 * Texts with `{count}` are patterns that are filled in when shown. In English a count of 1 reads
 * "the selected one" and 3 reads "the 3 selected ones"; the other languages put the number in
 * without plural forms.
 */
export default feature({
  panels: {
    // The key differs from the command name `createBlock`; the binding below has to use this one.
    createBlockDialog: () => import('./CreateBlockDialog.tsx'),
    INSERT_BLOCK_DIALOG: () => import('./InsertBlockPanel.tsx'),
    EDIT_BLOCK_DIALOG: () => import('./ChooseBlockDialog.tsx'),
  },
  // The bindings are made here because each function that `bindDialog` returns has to be called
  // with the app.
  init(app: VelmoraApp) {
    // The name may stand directly in the attributes or within `props`. `??` moves on only from
    // null or undefined: `{ props: { blockName: 'Door' } }` passes, while an empty `blockName` at
    // the top fails without a look into `props`.
    bindDialog(
      'createBlock',
      'createBlockDialog',
      {},
      { checkAttrs: ({ attrs }) => Boolean(attrs?.blockName ?? attrs?.props?.blockName) },
    )(app)
    // Bound without a `checkAttrs`, as is the next one, so neither states here which attributes
    // would complete the command.
    bindDialog('insertBlock', 'INSERT_BLOCK_DIALOG')(app)
    bindDialog('editBlockInPlace', 'EDIT_BLOCK_DIALOG')(app)
  },
  messages: {
    'noun.noSelection': {
      en: 'No objects are selected.',
      cn: '未选择对象。',
      tw: '未選取物件。',
      ru: 'Объекты не выбраны.',
    },
    'createBlock.pickPoint': {
      en: 'Pick it in the drawing',
      cn: '在图中指定',
      tw: '在圖中指定',
      ru: 'Указать на чертеже',
    },
    'createBlock.objects': { en: 'Objects', cn: '对象', tw: '物件', ru: 'Объекты' },
    'createBlock.pickObjects': {
      en: 'Select them in the drawing',
      cn: '在图中选择',
      tw: '在圖中選取',
      ru: 'Выбрать на чертеже',
    },
    'createBlock.pickOthers': {
      en: 'Select others than the {count, plural, one {selected one} other {# selected ones}}',
      cn: '已选 {count} 个，重新选择',
      tw: '已選 {count} 個，重新選取',
      ru: 'Выбрать другие (сейчас: {count})',
    },
    'createBlock.after': { en: 'Afterwards', cn: '创建后', tw: '建立後', ru: 'После создания' },
    'createBlock.convert': {
      en: 'Block in their place',
      cn: '转换为块',
      tw: '轉換為圖塊',
      ru: 'Заменить блоком',
    },
    'createBlock.keep': { en: 'Keep the objects', cn: '保留对象', tw: '保留物件', ru: 'Оставить объекты' },
    'insertBlock.ofDrawing': { en: 'Of this drawing', cn: '当前图纸', tw: '目前圖紙', ru: 'Этого чертежа' },
    'insertBlock.library': { en: 'Library', cn: '图库', tw: '圖庫', ru: 'Библиотека' },
    'insertBlock.discipline': { en: 'Discipline', cn: '专业', tw: '專業', ru: 'Раздел' },
    'insertBlock.major.arch': { en: 'Architecture', cn: '建筑', tw: '建築', ru: 'Архитектура' },
    'insertBlock.major.wsd': { en: 'Water', cn: '给排水', tw: '給排水', ru: 'Водоснабжение' },
    'insertBlock.major.hvac': { en: 'Ventilation', cn: '暖通', tw: '暖通', ru: 'Вентиляция' },
    'insertBlock.major.electric': { en: 'Electricity', cn: '电气', tw: '電氣', ru: 'Электрика' },
    'insertBlock.major.currencyElectrical': {
      en: 'Electrical symbols',
      cn: '通用电气',
      tw: '通用電氣',
      ru: 'Электросимволы',
    },
    'chooseBlock.all': { en: 'The whole block', cn: '整个块', tw: '整個圖塊', ru: 'Весь блок' },
    'chooseBlock.some': { en: 'Some of its objects', cn: '部分对象', tw: '部分物件', ru: 'Часть объектов' },
  },
})
