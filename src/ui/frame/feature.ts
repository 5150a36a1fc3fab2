import { feature } from '#common/feature.ts'

export default feature({
  order: -90,
  messages: {
    'menu.undo': { en: 'Undo', cn: '撤销', tw: '復原', ru: 'Отменить' },
    'menu.redo': { en: 'Redo', cn: '重做', tw: '重做', ru: 'Вернуть' },
    'menu.zoomExtent': { en: 'Show everything', cn: '全部显示', tw: '全部顯示', ru: 'Показать всё' },
    'menu.drawings': { en: 'Drawings', cn: '图纸列表', tw: '圖紙列表', ru: 'Чертежи' },
    'tips.commit.sending': { en: 'Saving …', cn: '正在保存…', tw: '正在儲存…', ru: 'Сохранение…' },
    'tips.commit.noAnswer': {
      en: 'No connection. Your changes are kept and sent later.',
      cn: '连接已中断。您的更改已保留，稍后发送。',
      tw: '連線已中斷。您的變更已保留，稍後傳送。',
      ru: 'Нет связи. Изменения сохранены и будут отправлены позже.',
    },
    'tips.commit.signIn': {
      en: 'Please sign in again. Your changes are kept.',
      cn: '请重新登录。您的更改已保留。',
      tw: '請重新登入。您的變更已保留。',
      ru: 'Войдите снова. Изменения сохранены.',
    },
    'tips.openDrawing.loading': {
      en: 'Opening the drawing',
      cn: '正在打开图纸',
      tw: '正在開啟圖紙',
      ru: 'Чертёж открывается',
    },
    'tips.openDrawing.failed': {
      en: 'The drawing could not be opened.',
      cn: '无法打开图纸。',
      tw: '無法開啟圖紙。',
      ru: 'Не удалось открыть чертёж.',
    },
    'tips.openDrawing.notFound': {
      en: 'This drawing does not exist, or you may not open it.',
      cn: '该图纸不存在，或您无权打开。',
      tw: '該圖紙不存在，或您無權開啟。',
      ru: 'Такого чертежа нет, или у вас нет к нему доступа.',
    },
    'tips.openDrawing.noAnswer': {
      en: 'The drawing server does not answer.',
      cn: '图纸服务器没有响应。',
      tw: '圖紙伺服器沒有回應。',
      ru: 'Сервер чертежей не отвечает.',
    },
    'tips.openDrawing.none': {
      en: 'The address names no drawing.',
      cn: '地址中没有指定图纸。',
      tw: '網址中沒有指定圖紙。',
      ru: 'В адресе не указан чертёж.',
    },
    'tips.openDrawing.left': {
      en: 'The drawing was closed.',
      cn: '图纸已关闭。',
      tw: '圖紙已關閉。',
      ru: 'Чертёж закрыт.',
    },
    'tips.graphicsLost': {
      en: 'The graphics card was interrupted. The drawing comes back by itself.',
      cn: '显卡已中断，图纸将自动恢复。',
      tw: '顯示卡已中斷，圖紙將自動恢復。',
      ru: 'Видеокарта прервалась. Чертёж восстановится сам.',
    },
  },
})
