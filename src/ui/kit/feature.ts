/*
 * Contributes the kit's shared dialogs and its texts as one feature. The panels are import
 * functions under string keys, so a component's module is loaded only when its function is called.
 * The texts are keyed by message identifier, which other code passes on in place of wording:
 * convertModalFooter takes its button labels from here, and the number field its warnings about
 * typed values.
 */
import { feature } from '#common/feature.ts'

/**
 * Signs in braces are filled from the values passed with the identifier, so their names must be
 * the same in all four languages and at the caller. With a minimum of 100 and "50" typed,
 * NumberField passes text "50" and limit 100 to tips.tooSmall.
 */
export default feature({
  order: -100,
  panels: {
    'alert-dialog': () => import('./dialogs/MessageDialog.tsx'),
    'confirm-dialog': () => import('./dialogs/ConfirmDialog.tsx'),
    'name-dialog': () => import('./dialogs/NameDialog.tsx'),
    'ipad-dialog': () => import('./dialogs/PadMessage.tsx'),
    'pad-change-end-dlg': () => import('./dialogs/PadSwitchDialog.tsx'),
    // ParamPanel.tsx declares its inputs in PanelInputs under this same key, so both have to be
    // renamed together. The component must stay the default export of its module.
    paramPanel: () => import('./dialogs/ParamPanel.tsx'),
  },
  messages: {
    'noun.dialog.apply': { en: 'Apply', cn: '应用', tw: '套用', ru: 'Применить' },
    'noun.dialog.close': { en: 'Close', cn: '关闭', tw: '關閉', ru: 'Закрыть' },
    'noun.dialog.confirm': { en: 'OK', cn: '确定', tw: '確定', ru: 'ОК' },
    'noun.dialog.cancel': { en: 'Cancel', cn: '取消', tw: '取消', ru: 'Отмена' },
    'noun.dialog.tips': { en: 'Please note', cn: '提示', tw: '提示', ru: 'Внимание' },
    'noun.yes': { en: 'Yes', cn: '是', tw: '是', ru: 'Да' },
    'noun.no': { en: 'No', cn: '否', tw: '否', ru: 'Нет' },
    'noun.retry': { en: 'Try again', cn: '重试', tw: '重試', ru: 'Повторить' },
    'noun.loading': { en: 'Please wait …', cn: '请稍候…', tw: '請稍候…', ru: 'Подождите…' },
    'noun.keyword': { en: 'Find', cn: '关键字', tw: '關鍵字', ru: 'Найти' },
    'tips.tooSmall': {
      en: '“{text}” is too small: it has to be {limit} at least. The value stays.',
      cn: '“{text}”太小，不能小于 {limit}，保持原值。',
      tw: '「{text}」太小，不能小於 {limit}，保持原值。',
      ru: '«{text}» слишком мало: не меньше {limit}. Значение осталось прежним.',
    },
    'tips.tooLarge': {
      en: '“{text}” is too large: it may be {limit} at most. The value stays.',
      cn: '“{text}”太大，不能大于 {limit}，保持原值。',
      tw: '「{text}」太大，不能大於 {limit}，保持原值。',
      ru: '«{text}» слишком много: не больше {limit}. Значение осталось прежним.',
    },
    'tips.notANumber': {
      en: '“{text}” is no number; the value stays.',
      cn: '“{text}”不是数字，数值保持不变。',
      tw: '「{text}」不是數字，數值保持不變。',
      ru: '«{text}» — не число; значение осталось прежним.',
    },
    'tips.name.empty': { en: 'Enter a name', cn: '请输入名称', tw: '請輸入名稱', ru: 'Введите имя' },
    'tips.name.taken': {
      en: 'This name is taken',
      cn: '该名称已被使用',
      tw: '此名稱已被使用',
      ru: 'Это имя уже занято',
    },
    'tips.name.forbidden': {
      en: 'A name has none of these: {signs}',
      cn: '名称不能包含：{signs}',
      tw: '名稱不能包含：{signs}',
      ru: 'В имени не может быть: {signs}',
    },
    'arch.pad.switchToMobileEnd': {
      en: 'Tablet layout',
      cn: '切换到移动端',
      tw: '切換到行動端',
      ru: 'Вид для планшета',
    },
    'arch.pad.areYouSureToSwitchToMobileMode': {
      en: 'Show large tools for fingers? The page loads anew.',
      cn: '确定切换到移动端模式吗？页面将重新加载。',
      tw: '確定切換到行動端模式嗎？頁面將重新載入。',
      ru: 'Показать крупные инструменты для пальцев? Страница загрузится заново.',
    },
    'tips.dialog.failed': {
      en: 'That did not work. Please try again.',
      cn: '操作未成功，请重试。',
      tw: '操作未成功，請重試。',
      ru: 'Не получилось. Попробуйте ещё раз.',
    },
  },
})
