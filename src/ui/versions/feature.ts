/*
 * Registers everything around the versions of a drawing: panels and dialogs that load on demand,
 * actions, a bar button, a menu item and the texts. The parts find each other by strings: the menu
 * item names an action, the actions open panels by key, and the dialogs ask for texts by id. Apart
 * from that, init listens for the notice that a version was restored. It then stops the queue of
 * the open drawing, clears the dialogs away and leaves a single one, whose closing loads the page
 * anew.
 */
import { feature } from '#common/feature.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { addHistoryVersion, SAVE_VERSION, showHistoryVersion, VERSION_PANEL } from './showVersions.ts'

/**
 * Merges one more key into the page state declared in that module. This is for the type checker
 * alone; no value is set here.
 */
declare module '../kit/state/pageState.ts' {
  interface PageStates {
    /** Versions are looked at, and nothing can be changed. */
    historyVersionPanelVisible: boolean
  }
}

/**
 * Not exported, because the dialog is opened from init below. The same key must stand under
 * panels, or showDialog has no component to go with it.
 */
const RESTORED = 'version-restored-dialog'

/**
 * Texts are looked up by id, and braces mark the values given along with it: 'noun.version.full'
 * with a count of 50 reads “This drawing has 50 versions…”. The names in braces must be the same
 * in all four languages.
 */
export default feature({
  // Adds one listener and keeps no drawing itself. The drawing is read from the app when a notice
  // arrives, so one opened later is covered too.
  init(app: VelmoraApp) {
    app.events.notice.addEventListener(({ commandName }) => {
      // Other commands come through the same event and are passed over. Without an open drawing
      // there is no queue to stop and nothing outdated on the screen.
      if (commandName !== 'restoreVersion' || !app.drawing) return
      // There is no way from the old state to the new one.
      queueOf(app.drawing).pause()
      // Comes after the pause, so that whatever the closing dialogs still set off meets a queue
      // that is already stopped. It must also come before showDialog, or it would close the new
      // dialog as well.
      app.dialogs.closeAllDialog()
      // The reload hangs on the closing and not on the button, so it doesn't matter in which way
      // the dialog is closed. The queue is not resumed here; the reloaded page starts with a new
      // one.
      app.dialogs.showDialog(RESTORED, { onClosed: () => location.reload() })
    })
  },
  panels: {
    // The import runs when the loader is called, so the code of a panel is not fetched merely by
    // registering it. The key is the one that showHistoryVersion passes to showPanel.
    [VERSION_PANEL]: () => import('./HistoryVersionPanel.tsx'),
    // Opened by addHistoryVersion, which first makes sure that the drawing can be edited and that
    // no block is being edited.
    [SAVE_VERSION]: () => import('./SaveVersionDialog.tsx'),
    // Has no logic of its own for loading the drawing; that is done by the onClosed given in init.
    [RESTORED]: () => import('./VersionRestoredDialog.tsx'),
  },
  actions: { addHistoryVersion, showHistoryVersion },
  barComponents: { HistoryVersionButton: () => import('./HistoryVersionButton.tsx') },
  tools: [
    {
      place: 'menu',
      item: {
        key: 'AddVersion',
        icon: 'history-add',
        intlId: 'noun.version.saveToHistory',
        action: 'addHistoryVersion',
      },
    },
  ],
  icons: { 'history-add': 'M4 12a8.5 8.5 0 1 0 2.5-6L4 8.5M4 3.5v5h5M12.5 8.5v7M9 12h7' },
  messages: {
    'noun.version.saveToHistory': {
      en: 'Save a version',
      cn: '保存历史版本',
      tw: '儲存歷史版本',
      ru: 'Сохранить версию',
    },
    'noun.version.description': { en: 'Description', cn: '描述', tw: '描述', ru: 'Описание' },
    'noun.version.versionNameNull': {
      en: 'Enter a name for the version.',
      cn: '版本名称不能为空。',
      tw: '版本名稱不能為空。',
      ru: 'Введите имя версии.',
    },
    'noun.version.versionNameRepeat': {
      en: 'There is a version of this name.',
      cn: '版本名称重复。',
      tw: '版本名稱重複。',
      ru: 'Версия с таким именем уже есть.',
    },
    'noun.version.full': {
      en: 'This drawing has {count} versions, and can have no more. Delete one that nobody needs.',
      cn: '此图纸已有 {count} 个版本，达到上限。请先删除不需要的版本。',
      tw: '此圖紙已有 {count} 個版本，達到上限。請先刪除不需要的版本。',
      ru: 'У чертежа уже {count} версий, больше нельзя. Удалите ненужную.',
    },
    'noun.version.exitBlockEditingFirst': {
      en: 'Finish editing the block first.',
      cn: '请先退出块编辑。',
      tw: '請先結束圖塊編輯。',
      ru: 'Сначала закончите изменение блока.',
    },
    'noun.version.none': {
      en: 'There are no versions yet. “{save}” in the menu beside the logo keeps the drawing as it is now.',
      cn: '还没有历史版本。徽标旁菜单中的“{save}”可保存当前图纸。',
      tw: '還沒有歷史版本。標誌旁選單中的「{save}」可儲存目前圖紙。',
      ru: 'Версий пока нет. «{save}» в меню рядом с логотипом сохранит чертёж таким, какой он сейчас.',
    },
    'noun.version.current': { en: 'The drawing now', cn: '当前图纸', tw: '目前圖紙', ru: 'Чертёж сейчас' },
    'noun.version.numbered': { en: 'Version {number}', cn: '版本{number}', tw: '版本{number}', ru: 'Версия {number}' },
    'noun.version.nameless': { en: 'Without a name', cn: '未命名版本', tw: '未命名版本', ru: 'Без имени' },
    'noun.version.automatic': { en: 'Automatic backup', cn: '自动备份', tw: '自動備份', ru: 'Автоматическая копия' },
    'noun.version.menu': { en: 'More for {name}', cn: '{name}的操作', tw: '{name}的操作', ru: 'Действия: {name}' },
    'noun.version.open': { en: 'Open', cn: '打开', tw: '開啟', ru: 'Открыть' },
    'noun.version.compare': {
      en: 'Compare with what is shown',
      cn: '与当前显示对比',
      tw: '與目前顯示比對',
      ru: 'Сравнить с показанным',
    },
    'noun.version.restore': { en: 'Restore', cn: '恢复', tw: '恢復', ru: 'Восстановить' },
    'noun.version.saveAsCopy': {
      en: 'Save as a new drawing',
      cn: '另存为新图纸',
      tw: '另存為新圖紙',
      ru: 'Сохранить как новый чертёж',
    },
    'noun.version.delete': { en: 'Delete', cn: '删除', tw: '刪除', ru: 'Удалить' },
    'noun.version.askRestore': {
      en: 'Restore “{name}” for everybody? What the drawing shows now is kept as a version.',
      cn: '为所有人恢复“{name}”？当前内容将保留为一个版本。',
      tw: '為所有人恢復「{name}」？目前內容將保留為一個版本。',
      ru: 'Восстановить «{name}» для всех? Нынешнее состояние останется отдельной версией.',
    },
    'noun.version.askDelete': {
      en: 'Delete “{name}” for good?',
      cn: '永久删除“{name}”？',
      tw: '永久刪除「{name}」？',
      ru: 'Удалить «{name}» навсегда?',
    },
    'noun.version.askDeleteShown': {
      en: 'Other drawings show “{name}” ({count}: {names}). They will be without it. Delete it for good?',
      cn: '其他图纸正在引用“{name}”（{count}：{names}），删除后将无法显示。永久删除？',
      tw: '其他圖紙正在參照「{name}」（{count}：{names}），刪除後將無法顯示。永久刪除？',
      ru: '«{name}» показана в других чертежах ({count}: {names}). Они останутся без неё. Удалить навсегда?',
    },
    'noun.version.onlyIn': {
      en: 'Only in “{name}” ({count})',
      cn: '仅在“{name}”中（{count}）',
      tw: '僅在「{name}」中（{count}）',
      ru: 'Только в «{name}» ({count})',
    },
    'noun.version.same': { en: 'Both look the same.', cn: '两者没有差异。', tw: '兩者沒有差異。', ru: 'Различий нет.' },
    'noun.version.endCompare': { en: 'End comparison', cn: '结束对比', tw: '結束比對', ru: 'Закончить сравнение' },
    'noun.version.backToEdit': { en: 'Back to editing', cn: '返回编辑', tw: '返回編輯', ru: 'Вернуться к работе' },
    'noun.version.back': { en: 'Back', cn: '返回', tw: '返回', ru: 'Назад' },
    'noun.version.unreadable': {
      en: 'This version can’t be read.',
      cn: '无法读取此版本。',
      tw: '無法讀取此版本。',
      ru: 'Эту версию не удалось прочитать.',
    },
    'noun.version.restoreVersion': {
      en: 'Version restored',
      cn: '恢复版本',
      tw: '恢復版本',
      ru: 'Версия восстановлена',
    },
    'noun.version.collaboratorRestored': {
      en: 'A colleague has restored an earlier version of this drawing. Load it to go on.',
      cn: '协作者已恢复此图纸的历史版本，请重新加载后继续。',
      tw: '協作者已恢復此圖紙的歷史版本，請重新載入後繼續。',
      ru: 'Коллега восстановил прежнюю версию чертежа. Загрузите его, чтобы продолжить.',
    },
    'noun.version.reload': { en: 'Load', cn: '重新加载', tw: '重新載入', ru: 'Загрузить' },
  },
})
