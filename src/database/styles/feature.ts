/*
 * Ties the keeping of used styles to the life of an editor and holds the words that the style
 * services show. Mounting starts the listener on the editor's drawing. The last part of a step key
 * is the name that a service gives to its commit, so `roughnessStyle` is shown through
 * `step.roughnessStyle`; renaming one without the other parts them.
 */
import { feature, type Host } from '#common/feature.ts'
import { keepUsedStyles } from './keptStyles.ts'

export default feature({
  // The function that ends the listening is handed back to the host, so the braceless arrow
  // matters here.
  mount: ({ drawing }: Host<'editor'>) => keepUsedStyles(drawing),
  messages: {
    'step.dimensionStyle': {
      en: 'Dimension style',
      cn: '标注样式',
      tw: '標註樣式',
      ru: 'Размерный стиль',
    },
    'step.datumStyle': { en: 'Datum style', cn: '基准样式', tw: '基準樣式', ru: 'Стиль базы' },
    'step.roughnessStyle': { en: 'Roughness style', cn: '粗糙度样式', tw: '粗糙度樣式', ru: 'Стиль шероховатости' },
    'step.mleaderStyle': {
      en: 'Multileader style',
      cn: '多重引线样式',
      tw: '多重引線樣式',
      ru: 'Стиль мультивыноски',
    },
    'step.textStyle': { en: 'Text style', cn: '文字样式', tw: '文字樣式', ru: 'Стиль текста' },
    'tips.style.noName': {
      en: 'Please give the style a name.',
      cn: '请输入样式名称。',
      tw: '請輸入樣式名稱。',
      ru: 'Введите имя стиля.',
    },
    'tips.style.nameTaken': {
      en: 'There is a style named "{name}" already.',
      cn: '样式“{name}”已存在。',
      tw: '樣式「{name}」已存在。',
      ru: 'Стиль «{name}» уже существует.',
    },
    'tips.style.inUse': {
      en: 'The style "{name}" is in use and can\'t be deleted.',
      cn: '样式“{name}”正在使用，无法删除。',
      tw: '樣式「{name}」正在使用，無法刪除。',
      ru: 'Стиль «{name}» используется, удалить его нельзя.',
    },
    'tips.style.last': {
      en: 'The style "{name}" is the last one and can\'t be deleted.',
      cn: '样式“{name}”是最后一个样式，无法删除。',
      tw: '樣式「{name}」是最後一個樣式，無法刪除。',
      ru: 'Стиль «{name}» последний, удалить его нельзя.',
    },
  },
})
