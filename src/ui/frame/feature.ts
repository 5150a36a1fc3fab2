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
    'tips.unsent.conflict': {
      en: '{count, plural, one {A step of your last session} other {# steps of your last session}} could not be sent, and others have changed the same objects since.',
      cn: '上次会话中有 {count} 步未能发送，其他人此后修改了相同的对象。',
      tw: '上次工作階段有 {count} 步未能傳送，其他人此後修改了相同的物件。',
      ru: 'Не отправлено шагов прошлого сеанса: {count}. С тех пор другие изменили те же объекты.',
    },
    'tips.unsent.drop': { en: 'Drop them', cn: '放弃', tw: '放棄', ru: 'Отбросить' },
    'tips.unsent.send': { en: 'Send them all the same', cn: '仍然发送', tw: '仍然傳送', ru: 'Всё равно отправить' },
    'tips.coeditMiss': {
      en: 'This drawing has fallen behind the server. Please load the page again.',
      cn: '图纸与服务器不同步，请重新加载页面。',
      tw: '圖紙與伺服器不同步，請重新載入頁面。',
      ru: 'Чертёж отстал от сервера. Загрузите страницу заново.',
    },
    'tips.apiService.timeout': {
      en: 'The server does not answer.',
      cn: '服务器没有响应。',
      tw: '伺服器沒有回應。',
      ru: 'Сервер не отвечает.',
    },
    'tips.apiService.offline': {
      en: 'This computer is offline.',
      cn: '此计算机处于离线状态。',
      tw: '此電腦處於離線狀態。',
      ru: 'Компьютер не в сети.',
    },
    'tips.apiService.sessionExpired': {
      en: 'You have been signed out. Sign in again in another window; your changes are kept.',
      cn: '您已退出登录。请在另一个窗口重新登录，您的更改已保留。',
      tw: '您已登出。請在另一個視窗重新登入，您的變更已保留。',
      ru: 'Вы вышли из системы. Войдите снова в другом окне, изменения сохранены.',
    },
    'tips.graphicsLost': {
      en: 'The graphics card was interrupted. The drawing comes back by itself.',
      cn: '显卡已中断，图纸将自动恢复。',
      tw: '顯示卡已中斷，圖紙將自動恢復。',
      ru: 'Видеокарта прервалась. Чертёж восстановится сам.',
    },
  },
})
