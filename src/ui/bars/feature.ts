/*
 * Hands the bars' icons, actions and texts to the feature registries, and fills the discipline
 * tabs when the program starts. The actions are found by name: a pressed item whose action is a
 * string goes through triggerAction in press.ts, which prefers a plug-in's action of the same name
 * and calls nothing while there is no editor. The texts are also reached by composed keys, so
 * leftBar.ts and ribbon.ts depend on how they are spelled.
 */
import { feature } from '#common/feature.ts'
import { tell } from '#common/program/notify.ts'
import { disciplineGroups } from './leftBar.ts'
import { runningCmd } from './press.ts'
import { signs } from './signs.ts'

/**
 * The ribbon builds its titles from places: a tool at 'home.draw' stands in the region
 * 'menu.ribbon.home.draw' under the tab 'menu.ribbon.home'. A discipline is named 'menu.left.'
 * plus its key in the same way. Renaming a key below therefore also touches code that never spells
 * it out in full.
 */
export default feature({
  icons: signs,
  // Appends to the list that is already there, so a second run would double the tabs. The groups
  // are worked out from the tools registered at this moment; a discipline without tools gets no
  // tab, except the general one, which comes without children.
  init: ({ menus, registries }) => menus.leftBarConfigGroup.push(...disciplineGroups(registries.tools)),
  actions: {
    // Without a snap override view the press does nothing.
    midSnapOverride: (editor) => editor.snapOverrideView?.onHandle('mid'),
    tangentPointOverride: (editor) => editor.snapOverrideView?.onHandle('tangentPoint'),
    // This has to stay an action and not a command: headerButtonClick cancels temporary tracking
    // before it triggers a command, but returns earlier for an action given as a string. The
    // warning appears only when no command is active; an active one that has no triggerTempTrack
    // is passed over silently.
    tempTrack(editor) {
      if (editor.hasActiveCmd) runningCmd(editor)?.triggerTempTrack?.()
      else tell('tips.tempTrack.cantTrack', {}, 'warning')
    },
    // When there is no page state, the optional call skips its arguments too, so the inner get is
    // never reached. A value that was not set yet counts as hidden, and the first press shows the
    // panel.
    togglePropertyPanel: ({ pageState }) => pageState?.set('propertyVisible', !pageState.get('propertyVisible')),
    openPadSettings: ({ dialogs }) => dialogs?.showDialog('pad-setting-dialog', {}),
    openSettings: ({ dialogs }) => dialogs?.showDialog('setting-dialog', {}),
  },
  messages: {
    'menu.header': { en: 'Drawing and page', cn: '图纸与页面', tw: '圖紙與頁面', ru: 'Чертёж и страница' },
    'menu.drawing': { en: 'Drawing', cn: '图纸', tw: '圖紙', ru: 'Чертёж' },
    'menu.theme.dark': { en: 'Dark colors', cn: '深色主题', tw: '深色主題', ru: 'Тёмная тема' },
    'menu.theme.light': { en: 'Light colors', cn: '浅色主题', tw: '淺色主題', ru: 'Светлая тема' },
    'menu.language': { en: 'Language', cn: '语言', tw: '語言', ru: 'Язык' },
    'menu.settings': { en: 'Settings', cn: '设置', tw: '設定', ru: 'Настройки' },
    'noun.toolbar': { en: 'Toolbars', cn: '工具栏', tw: '工具列', ru: 'Панели инструментов' },
    'menu.toolbars.ribbon': { en: 'Ribbon', cn: '功能区', tw: '功能區', ru: 'Лента' },
    'menu.toolbars.own': { en: 'Own toolbars', cn: '自定义工具栏', tw: '自訂工具列', ru: 'Свои панели' },
    'menu.comment': { en: 'Comments', cn: '评论', tw: '評論', ru: 'Комментарии' },
    'noun.version.viewAllHistory': { en: 'Versions', cn: '历史版本', tw: '歷史版本', ru: 'Версии' },
    'menu.ribbon': { en: 'Ribbon', cn: '功能区', tw: '功能區', ru: 'Лента' },
    'menu.ribbon.home': { en: 'Home', cn: '常用', tw: '常用', ru: 'Главная' },
    'menu.ribbon.home.clipboard': { en: 'Clipboard', cn: '剪贴板', tw: '剪貼簿', ru: 'Буфер обмена' },
    'menu.ribbon.home.draw': { en: 'Draw', cn: '绘图', tw: '繪圖', ru: 'Рисование' },
    'menu.ribbon.home.modify': { en: 'Modify', cn: '修改', tw: '修改', ru: 'Изменение' },
    'menu.ribbon.home.text': { en: 'Text and dimensions', cn: '文字与标注', tw: '文字與標註', ru: 'Текст и размеры' },
    'menu.ribbon.home.layers': { en: 'Layers', cn: '图层', tw: '圖層', ru: 'Слои' },
    'menu.ribbon.home.properties': { en: 'Properties', cn: '特性', tw: '性質', ru: 'Свойства' },
    'menu.ribbon.insert': { en: 'Insert', cn: '插入', tw: '插入', ru: 'Вставка' },
    'menu.ribbon.insert.blocks': { en: 'Blocks', cn: '块', tw: '圖塊', ru: 'Блоки' },
    'menu.ribbon.insert.references': { en: 'References', cn: '参照', tw: '參考', ru: 'Ссылки' },
    'menu.ribbon.insert.groups': { en: 'Groups', cn: '组', tw: '群組', ru: 'Группы' },
    'menu.ribbon.annotate': { en: 'Annotate', cn: '注释', tw: '註解', ru: 'Аннотации' },
    'menu.ribbon.annotate.text': { en: 'Text', cn: '文字', tw: '文字', ru: 'Текст' },
    'menu.ribbon.annotate.dimension': { en: 'Dimensions', cn: '标注', tw: '標註', ru: 'Размеры' },
    'menu.ribbon.annotate.styles': { en: 'Styles', cn: '样式', tw: '型式', ru: 'Стили' },
    'menu.ribbon.view': { en: 'View', cn: '视图', tw: '檢視', ru: 'Вид' },
    'menu.ribbon.view.select': { en: 'Selection', cn: '选择', tw: '選取', ru: 'Выбор' },
    'menu.ribbon.view.macro': { en: 'Macros', cn: '宏', tw: '巨集', ru: 'Макросы' },
    'menu.ribbon.view.settings': { en: 'Window', cn: '窗口', tw: '視窗', ru: 'Окно' },
    'menu.ribbon.layout': { en: 'Layout', cn: '布局', tw: '配置', ru: 'Лист' },
    'menu.floating': {
      en: 'Tools over the drawing',
      cn: '浮动工具栏',
      tw: '浮動工具列',
      ru: 'Инструменты над чертежом',
    },
    'menu.left': { en: 'Tools', cn: '工具', tw: '工具', ru: 'Инструменты' },
    'menu.left.general': { en: 'General', cn: '通用', tw: '通用', ru: 'Общие' },
    'menu.left.arch': { en: 'Architecture', cn: '建筑', tw: '建築', ru: 'Архитектура' },
    'menu.left.wsd': { en: 'Water supply and drainage', cn: '给排水', tw: '給排水', ru: 'Водоснабжение и канализация' },
    'menu.left.arch-electric': {
      en: 'Electrical installation',
      cn: '建筑电气',
      tw: '建築電氣',
      ru: 'Электрика зданий',
    },
    'menu.left.hvac': { en: 'Heating and ventilation', cn: '暖通', tw: '暖通', ru: 'Отопление и вентиляция' },
    'menu.left.electrical': { en: 'Electrical engineering', cn: '电气', tw: '電氣', ru: 'Электротехника' },
    'menu.left.structure': { en: 'Structure', cn: '结构', tw: '結構', ru: 'Конструкции' },
  },
})
