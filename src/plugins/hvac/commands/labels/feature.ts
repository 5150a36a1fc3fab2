/*
 * Describes the duct labelling command to the program: the command with its key, its panel, its
 * place among the tools and in the context menu of ducts, its icon and its texts. One enum value
 * names the command and comes back in the tool, menu and icon entries, which ties them to it. The
 * code of the command and of the panel is imported inside functions, so loading this description
 * doesn't itself load them. Texts are found by their id, and each is given in four languages.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { hvacTool } from '../../menu/bar.ts'
import { HvacType, DlgKeyEnum, WsdDlgKeyEnum } from '../../names.ts'

/**
 * The command's own entries have to go on sharing this one value: an icon or a menu item under
 * another would no longer belong to it. The panel is keyed by the other enum, so a change here
 * leaves its key as it was.
 */
const { AIRDUCT_DIMENSION } = DlgKeyEnum

/**
 * Square brackets take a key from the value of the enum member, not from its name. Among the text
 * ids, such endings as automaticDimension and lengthDimension are also the values that the tests
 * store as the `type` with which the command starts.
 */
export default feature({
  commands: [{ name: AIRDUCT_DIMENSION, keys: ['FGBZ'], cmd: lazyCmd(() => import('./airDuctDimensionCmd.ts')) }],
  panels: { [WsdDlgKeyEnum.AIR_DUCT_DIMENSION_PANEL]: () => import('./AirDuctDimensionPanel.tsx') },
  tools: [hvacTool('labels', AIRDUCT_DIMENSION, { leads: true })],
  contextMenu: { [HvacType.AIR_DUCT]: [AIRDUCT_DIMENSION] },
  icons: { [AIRDUCT_DIMENSION]: 'M3 15h18v6H3zM6 3h12v7H6zM9 6.5h6M12 10v8' },
  messages: {
    'cmd.airDuctDimension': { en: 'Label ducts', cn: '风管标注', tw: '風管標註', ru: 'Обозначить воздуховоды' },
    'hvac.airDuctDimension.automaticDimension': {
      en: 'Several ducts at once',
      cn: '自动标注',
      tw: '自動標註',
      ru: 'Несколько воздуховодов сразу',
    },
    'hvac.airDuctDimension.arrowDimension': { en: 'On a leader', cn: '引线标注', tw: '引線標註', ru: 'На выноске' },
    'hvac.airDuctDimension.dimensionReposition': {
      en: 'Move a label',
      cn: '标注复位',
      tw: '標註復位',
      ru: 'Переместить обозначение',
    },
    'hvac.airDuctDimension.lengthDimension': {
      en: 'Length of a duct',
      cn: '长度标注',
      tw: '長度標註',
      ru: 'Длина воздуховода',
    },
    'hvac.airDuctDimension.distanceToWall': {
      en: 'Distance from a wall',
      cn: '距墙标注',
      tw: '距牆標註',
      ru: 'Расстояние до стены',
    },
    'hvac.airDuctDimension.multipleDimension': {
      en: 'Where one clicks',
      cn: '多次标注',
      tw: '多次標註',
      ru: 'В указанном месте',
    },
    'hvac.airDuctDimension.deleteDimension': {
      en: 'Remove labels',
      cn: '删除标注',
      tw: '刪除標註',
      ru: 'Удалить обозначения',
    },
    'hvac.airDuctDimension.selectionSetAirDuct': {
      en: 'Select the ducts to label, then Enter',
      cn: '请选择要标注的风管，按回车确认',
      tw: '請選擇要標註的風管，按 Enter 確認',
      ru: 'Выберите воздуховоды и нажмите Enter',
    },
    'hvac.airDuctDimension.deleteDimensionTip': {
      en: 'Select labels, or ducts that shall have none, then Enter',
      cn: '请选择要删除标注的对象，按回车确认',
      tw: '請選擇要刪除標註的對象，按 Enter 確認',
      ru: 'Выберите обозначения или их воздуховоды и нажмите Enter',
    },
    'hvac.airDuctDimension.multipleDimensionTip': {
      en: 'Click the duct where it is labelled',
      cn: '请点取风管上的标注位置',
      tw: '請點取風管上的標註位置',
      ru: 'Укажите место на воздуховоде',
    },
    'hvac.airDuctDimension.pickDuct': {
      en: 'Click a duct',
      cn: '请点取风管',
      tw: '請點取風管',
      ru: 'Укажите воздуховод',
    },
    'hvac.airDuctDimension.pickLabel': {
      en: 'Click the label to move',
      cn: '请选择要移动的标注',
      tw: '請選擇要移動的標註',
      ru: 'Укажите обозначение',
    },
    'hvac.airDuctDimension.textPlace': {
      en: 'Where its text goes',
      cn: '请点取文字位置',
      tw: '請點取文字位置',
      ru: 'Место текста',
    },
    'hvac.airDuctDimension.side': {
      en: 'On which side, and how far away',
      cn: '请点取尺寸线位置',
      tw: '請點取尺寸線位置',
      ru: 'Положение размерной линии',
    },
    'hvac.airDuctDimension.wall': { en: 'Click the wall', cn: '请点取墙体', tw: '請點取牆體', ru: 'Укажите стену' },
    'noun.point.invalid': {
      en: 'There is nothing at this point that could be taken',
      cn: '该点无效',
      tw: '該點無效',
      ru: 'В этой точке нечего выбрать',
    },
    'hvac.airDuctDimension.noWall': {
      en: 'There is no wall at this place',
      cn: '此处没有墙体',
      tw: '此處沒有牆體',
      ru: 'Здесь нет стены',
    },
    'hvac.airDuctDimension.notParallel': {
      en: 'The wall isn’t parallel to the duct',
      cn: '墙体与风管不平行',
      tw: '牆體與風管不平行',
      ru: 'Стена не параллельна воздуховоду',
    },
  },
})
