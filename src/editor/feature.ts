import { feature } from '#common/feature.ts'

/** What the application and its editors tell. */
export default feature({
  messages: {
    'tips.openDrawing.left': {
      en: 'The drawing was closed.',
      cn: '图纸已关闭。',
      tw: '圖紙已關閉。',
      ru: 'Чертёж закрыт.',
    },
    'tips.commit.noUndo': {
      en: 'No connection. Undo and redo work again when the server answers.',
      cn: '连接已中断。服务器恢复响应后可再次撤销和重做。',
      tw: '連線已中斷。伺服器恢復回應後可再次復原和重做。',
      ru: 'Нет связи. Отмена и возврат заработают, когда сервер ответит.',
    },
    'tips.commit.undoOvertaken': {
      en: 'Not undone: the same objects were changed again meanwhile.',
      cn: '未撤销：相同的对象在此期间又被修改。',
      tw: '未復原：相同的物件在此期間又被修改。',
      ru: 'Не отменено: те же объекты тем временем были изменены снова.',
    },
    'tips.sheetDeleted': {
      en: 'The layout “{name}” was deleted. You are in the model now.',
      cn: '布局“{name}”已被删除，现已切换到模型。',
      tw: '配置「{name}」已被刪除，現已切換到模型。',
      ru: 'Лист «{name}» удалён. Теперь открыта модель.',
    },
    'tips.noGraphics': {
      en: 'The drawing can’t be shown: graphics acceleration (WebGL 2) is off. Switch it on in the settings of the browser, under “System”, and start the browser again, or use another one.',
      cn: '无法显示图纸：图形加速（WebGL 2）已关闭。请在浏览器设置的“系统”中将其开启并重新启动浏览器，或改用其他浏览器。',
      tw: '無法顯示圖紙：圖形加速（WebGL 2）已關閉。請在瀏覽器設定的「系統」中將其開啟並重新啟動瀏覽器，或改用其他瀏覽器。',
      ru: 'Чертёж нельзя показать: аппаратное ускорение графики (WebGL 2) отключено. Включите его в настройках браузера, в разделе «Система», и перезапустите браузер или откройте чертёж в другом.',
    },
    'tips.graphicsLost': {
      en: 'The graphics card was interrupted. The drawing comes back by itself.',
      cn: '显卡已中断，图纸将自动恢复。',
      tw: '顯示卡已中斷，圖紙將自動恢復。',
      ru: 'Видеокарта прервалась. Чертёж восстановится сам.',
    },
    'menu.repeat': { en: 'Repeat', cn: '重复上一命令', tw: '重複上一指令', ru: 'Повторить' },
    'menu.recentCommands': { en: 'Recent', cn: '最近使用', tw: '最近使用', ru: 'Недавние' },
    'noun.drawingCannotBeEdit': {
      en: 'You may not change this drawing.',
      cn: '您无权编辑此图纸。',
      tw: '您無權編輯此圖紙。',
      ru: 'Вы не можете изменять этот чертёж.',
    },
    'tips.drawingUnloaded': {
      en: 'The drawing was unloaded.',
      cn: '图纸已卸载。',
      tw: '圖紙已卸載。',
      ru: 'Чертёж выгружен.',
    },
    'tips.command.notLoaded': {
      en: 'The command could not be fetched. Please try again when there is a connection.',
      cn: '无法获取该命令，请在网络恢复后重试。',
      tw: '無法取得該指令，請在網路恢復後重試。',
      ru: 'Команду не удалось загрузить. Повторите, когда появится связь.',
    },
  },
})
