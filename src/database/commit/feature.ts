/*
 * Declares the texts that tell people about trouble with a shared drawing: falling behind the
 * server, damaged data, changes refused, and steps that can't be undone. Each text stands in four
 * languages under one key, and two of them have a gap in braces for a list.
 */
import { feature } from '#common/feature.ts'

/**
 * The names in braces, steps and names, are spelled alike in all four languages; a translated one
 * would no longer match its value. The cn and tw texts differ in wording as well as script, as in
 * 撤销 and 復原 for undoing, so converting characters doesn't turn one into the other.
 */
export default feature({
  messages: {
    'tips.coeditMiss': {
      en: 'This drawing has fallen behind the server. Please load the page again.',
      cn: '图纸与服务器不同步，请重新加载页面。',
      tw: '圖紙與伺服器不同步，請重新載入頁面。',
      ru: 'Чертёж отстал от сервера. Загрузите страницу заново.',
    },
    'tips.damagedObject': {
      en: 'Something in this drawing is damaged and is left out; everything else is there.',
      cn: '图纸中有损坏的对象，已略过，其余内容完整。',
      tw: '圖紙中有損壞的物件，已略過，其餘內容完整。',
      ru: 'Что-то в чертеже повреждено и пропущено, остальное на месте.',
    },
    'tips.lostSettings': {
      en: 'The settings of this drawing were damaged on the server. Units and scales are those of a new drawing: please check them.',
      cn: '该图纸的设置在服务器上已损坏，单位和比例已恢复为新建图纸的值，请检查。',
      tw: '此圖紙的設定在伺服器上已損壞，單位和比例已恢復為新建圖紙的值，請檢查。',
      ru: 'Настройки этого чертежа на сервере были повреждены. Единицы и масштабы теперь как в новом чертеже: проверьте их.',
    },
    'tips.commit.refused': {
      en: 'The server did not accept your last changes; they were taken back: {steps}',
      cn: '服务器未接受最近的修改，已撤回：{steps}',
      tw: '伺服器未接受最近的修改，已撤回：{steps}',
      ru: 'Сервер не принял последние изменения, они отменены: {steps}',
    },
    'tips.commit.noEarlier': {
      en: 'Earlier steps can’t be taken back any more: too much has been done since.',
      cn: '更早的步骤无法再撤销：此后的改动过多。',
      tw: '更早的步驟無法再復原：此後的改動過多。',
      ru: 'Более ранние шаги отменить уже нельзя: с тех пор сделано слишком много.',
    },
    'tips.commit.stillUsed': {
      en: 'Others use this by now; it stays: {names}',
      cn: '以下内容正被他人使用，予以保留：{names}',
      tw: '以下內容正被他人使用，予以保留：{names}',
      ru: 'Это уже используют другие, оно остаётся: {names}',
    },
  },
})
