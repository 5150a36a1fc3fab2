/*
 * Holds the texts of the viewer page as plain data, each under a dotted key with one wording for
 * en, cn, tw and ru. The first table serves the page, its prompts and its notices, with the unit
 * names mixed in. The second has its own wording for two refusals, so that they speak of models.
 * Nothing is computed here; whoever looks up a text needs the exact key.
 */
import type { Texts } from '#common/feature.ts'
import { unitNames } from '#common/storedNames.ts'

/**
 * The unit names are spread first, so a key written below wins over the same key among them. Words
 * in braces, such as {minute}, are filled in by name and must be spelled alike in all four
 * languages. Parts 1 to 3 of recomparePrompt.content make one sentence when joined: in English and
 * Russian part 1 ends with a space and part 3 begins with its comma, so trimming or translating a
 * part alone breaks the sentence.
 */
export const pageMessages: Record<string, Texts> = {
  ...unitNames,
  'viewer3d.page.models': { en: '3D models', cn: '三维模型', tw: '三維模型', ru: '3D-модели' },
  'viewer3d.page.loading': {
    en: 'Loading the model …',
    cn: '正在加载模型……',
    tw: '正在載入模型……',
    ru: 'Модель загружается …',
  },
  'viewer3d.page.left': {
    en: '{minute} min {second} s left',
    cn: '剩余 {minute} 分 {second} 秒',
    tw: '剩餘 {minute} 分 {second} 秒',
    ru: 'осталось {minute} мин {second} с',
  },
  'viewer3d.page.noModel': {
    en: 'This address names no model.',
    cn: '此地址未指定模型。',
    tw: '此網址未指定模型。',
    ru: 'В адресе не указана модель.',
  },
  'CSApplyPrompt.title': {
    en: 'Coordinate system of which model?',
    cn: '坐标系应用于哪个模型？',
    tw: '座標系套用於哪個模型？',
    ru: 'Система координат какой модели?',
  },
  'CSApplyPrompt.confirm': { en: 'Continue', cn: '确定', tw: '確定', ru: 'Продолжить' },
  'CSApplyPrompt.cancel': { en: 'Cancel', cn: '取消', tw: '取消', ru: 'Отмена' },
  'recomparePrompt.title': { en: 'Compare again', cn: '重新对比', tw: '重新比對', ru: 'Сравнить заново' },
  'recomparePrompt.content_part1': {
    en: 'The models are laid on each other by ',
    cn: '模型将按',
    tw: '模型將依',
    ru: 'Модели совмещаются ',
  },
  'recomparePrompt.content_part2': {
    en: 'their coordinate systems',
    cn: '各自的坐标系',
    tw: '各自的座標系',
    ru: 'по своим системам координат',
  },
  'recomparePrompt.content_part3': {
    en: ', and one of these was changed.',
    cn: '对齐，坐标系已更改。',
    tw: '對齊，座標系已變更。',
    ru: ', и одна из них изменилась.',
  },
  'recomparePrompt.content_part4': {
    en: 'What they share and what differs is found anew.',
    cn: '需要重新查找相同与差异部分。',
    tw: '需要重新查找相同與差異部分。',
    ru: 'Общее и различия будут найдены заново.',
  },
  'recomparePrompt.confirm': { en: 'Compare', cn: '对比', tw: '比對', ru: 'Сравнить' },
  'memory.memoryUsageMessage': {
    en: 'The open models take up nearly all memory. Close windows that you no longer need.',
    cn: '已打开的模型占用了大部分内存。请关闭不再需要的窗口。',
    tw: '已開啟的模型佔用了大部分記憶體。請關閉不再需要的視窗。',
    ru: 'Открытые модели заняли почти всю память. Закройте ненужные окна.',
  },
  'tips.dialog.failed': {
    en: 'That did not work. Please try again.',
    cn: '操作未成功，请重试。',
    tw: '操作未成功，請重試。',
    ru: 'Не получилось. Попробуйте ещё раз.',
  },
  'noun.retry': { en: 'Try again', cn: '重试', tw: '重試', ru: 'Повторить' },
}

/** What the server says of drawings, said of models. */
export const modelRefusals: Record<string, Texts> = {
  'refusal.DRAWING_CLOSED': {
    en: 'You may not open this model.',
    cn: '您无权打开此模型。',
    tw: '您無權開啟此模型。',
    ru: 'Вам нельзя открыть эту модель.',
  },
  'refusal.DRAWING_NOT_FOUND': {
    en: 'There is no such model.',
    cn: '没有此模型。',
    tw: '沒有此模型。',
    ru: 'Такой модели нет.',
  },
}
