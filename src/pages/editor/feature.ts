/*
 * Supplies the editor page's messages, in four languages, for a drawing that does not open and for
 * steps of an earlier session that were not sent. `problemOf` and `EditorPage` choose among the
 * `openDrawing` keys, while `connectDrawing` hands the `unsent` ones to `ask` and `tell`.
 * `gatherFeatures` picks up the default export by the name and folder of the file.
 */
import { feature } from '#common/feature.ts'

/**
 * Callers name these keys as plain strings, so renaming one means changing it there too. They pass
 * `count`, and each language has to keep that placeholder. English picks its wording by it: 1
 * gives "A step of your last session", 3 gives "3 steps of your last session".
 */
export default feature({
  messages: {
    'tips.openDrawing.failed': {
      en: 'The drawing could not be opened.',
      cn: '无法打开图纸。',
      tw: '無法開啟圖紙。',
      ru: 'Не удалось открыть чертёж.',
    },
    'tips.openDrawing.damaged': {
      en: 'The drawing could not be opened: something in it is damaged.',
      cn: '无法打开图纸：其中有内容已损坏。',
      tw: '無法開啟圖紙：其中有內容已損壞。',
      ru: 'Не удалось открыть чертёж: что-то в нём повреждено.',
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
    'tips.unsent.conflict': {
      en: '{count, plural, one {A step of your last session} other {# steps of your last session}} could not be sent, and others have changed the same objects since.',
      cn: '上次会话中有 {count} 步未能发送，其他人此后修改了相同的对象。',
      tw: '上次工作階段有 {count} 步未能傳送，其他人此後修改了相同的物件。',
      ru: 'Не отправлено шагов прошлого сеанса: {count}. С тех пор другие изменили те же объекты.',
    },
    'tips.unsent.reading': {
      en: '{count, plural, one {A step of your last session was} other {# steps of your last session were}} not sent yet. That needs the drawing open for editing.',
      cn: '上次会话中有 {count} 步尚未发送，需以编辑方式打开图纸才能发送。',
      tw: '上次工作階段有 {count} 步尚未傳送，需以編輯方式開啟圖紙才能傳送。',
      ru: 'Ещё не отправлено шагов прошлого сеанса: {count}. Для этого чертёж нужно открыть для редактирования.',
    },
    'tips.unsent.drop': { en: 'Drop them', cn: '放弃', tw: '放棄', ru: 'Отбросить' },
    'tips.unsent.send': { en: 'Send them all the same', cn: '仍然发送', tw: '仍然傳送', ru: 'Всё равно отправить' },
  },
})
