import type { Texts } from '#common/feature.ts'

export const pageMessages: Record<string, Texts> = {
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
