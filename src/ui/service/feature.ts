/*
 * Registers the dialog for lost block definitions, and the texts in four languages that tell the
 * user of trouble with the server, the rights, the connection or the drawing. It decides nothing
 * itself: ServiceDialogs chooses a text by its id when something fails, and the indicator in the
 * header and the repair dialog look up theirs when they render.
 */
import { feature } from '#common/feature.ts'

/**
 * The keys are plain strings that other modules repeat, so a renamed one has to change there too:
 * offerRepair opens 'render-error-dialog' by this name. Some texts label buttons: the question
 * about a lost connection confirms with 'enterReadOnlyMode' and cancels with
 * 'noun.externalReference.refresh'. Example: when an editable drawing has been cut off for 30
 * seconds, the title is 'collabConnectionError' if the browser says it is online, and
 * 'networkDisconnected' if not.
 */
export default feature({
  panels: { 'render-error-dialog': () => import('./RenderErrorDialog.tsx') },
  messages: {
    'tips.warning': { en: 'Warning', cn: '警告', tw: '警告', ru: 'Предупреждение' },
    'tips.apiService.wrong': {
      en: 'The server does not respond as it should. The page will be loaded again.',
      cn: '服务器响应异常，页面将重新加载。',
      tw: '伺服器回應異常，頁面將重新載入。',
      ru: 'Сервер отвечает неправильно. Страница будет загружена заново.',
    },
    'tips.right.read': {
      en: 'From now on you may only read this drawing.',
      cn: '您现在只能查看此图纸。',
      tw: '您現在只能檢視此圖紙。',
      ru: 'Теперь вы можете только просматривать этот чертёж.',
    },
    'tips.right.none': {
      en: 'You may no longer open this drawing. What you see is no longer kept up to date.',
      cn: '您已无权打开此图纸，当前显示的内容不再更新。',
      tw: '您已無權開啟此圖紙，目前顯示的內容不再更新。',
      ru: 'Вам больше нельзя открывать этот чертёж. То, что вы видите, больше не обновляется.',
    },
    'noun.drawingRenderError': {
      en: 'Parts of the drawing are missing because a block definition was deleted. Bring it back?',
      cn: '由于块定义被删除，图纸的部分内容缺失。是否恢复？',
      tw: '由於圖塊定義被刪除，圖紙的部分內容遺失。是否恢復？',
      ru: 'Часть чертежа не видна: удалено определение блока. Восстановить его?',
    },
    'noun.externalReference.error': { en: 'Error', cn: '错误', tw: '錯誤', ru: 'Ошибка' },
    'noun.externalReference.refresh': { en: 'Reload', cn: '刷新', tw: '重新整理', ru: 'Обновить' },
    'dialog.reconnect.collabConnectionError': {
      en: 'No connection to your colleagues',
      cn: '协同连接错误',
      tw: '協同連線錯誤',
      ru: 'Нет связи с коллегами',
    },
    'dialog.reconnect.collabInfoLost': {
      en: 'What others change does not arrive here at the moment. Your own changes are kept.',
      cn: '目前无法接收他人的更改。您自己的更改已保留。',
      tw: '目前無法接收他人的變更。您自己的變更已保留。',
      ru: 'Изменения других сейчас не приходят. Ваши изменения сохранены.',
    },
    'dialog.reconnect.networkDisconnected': {
      en: 'No network',
      cn: '网络已断开',
      tw: '網路已中斷',
      ru: 'Нет сети',
    },
    'dialog.reconnect.networkConnectionInterrupted': {
      en: 'This computer has no network connection. Your changes are kept and sent later.',
      cn: '网络连接已中断。您的更改已保留，稍后发送。',
      tw: '網路連線已中斷。您的變更已保留，稍後傳送。',
      ru: 'Соединение с сетью прервано. Изменения сохранены и будут отправлены позже.',
    },
    'dialog.reconnect.enterReadOnlyMode': {
      en: 'Only read from now on',
      cn: '进入只读模式',
      tw: '進入唯讀模式',
      ru: 'Только читать',
    },
    'dialog.reconnect.autoReconnecting': {
      en: 'Connecting …',
      cn: '正在重新连接…',
      tw: '正在重新連線…',
      ru: 'Подключение…',
    },
    'dialog.reconnect.tryingAutoReconnect': {
      en: 'The connection is tried again every few seconds.',
      cn: '正在自动尝试重新连接。',
      tw: '正在自動嘗試重新連線。',
      ru: 'Попытки подключения продолжаются автоматически.',
    },
  },
})
