/*
 * Makes the command for new hatch patterns known to the program: its key, its place among the
 * insert tools, its icon and its texts in four languages. The behaviour lies in the command and
 * its jig, which find the texts here by their ids.
 */
import { feature } from '#common/feature.ts'
import { customizationHatchPatternCmd } from './customizationHatchPatternCmd.ts'

/**
 * The jig builds the ids of its questions from "noun.customizationHatchPattern." and an entry of
 * its messages list, so a search for a full id does not find that use, and a renamed entry has to
 * change in both places. The placeholder {A} takes the name of the pattern, both in the note of
 * completion and in the hint about a taken name, and belongs in every translation. The name of the
 * command recurs in the tool, the icon and its title.
 */
export default feature({
  commands: [{ name: 'customizationHatchPattern', keys: ['HP'], cmd: customizationHatchPatternCmd }],
  tools: [{ place: 'insert', order: 20, item: { action: { cmd: 'customizationHatchPattern' } } }],
  icons: {
    customizationHatchPattern: 'M20 11V4H4v16h7M4 12l8-8M4 19 19 4M17.5 14v7M14 17.5h7',
  },
  messages: {
    'cmd.customizationHatchPattern': {
      en: 'New hatch pattern',
      cn: '自定义填充图案',
      tw: '自訂填充圖案',
      ru: 'Новый образец штриховки',
    },
    'noun.customizationHatchPattern.selectCurve': {
      en: 'Select the curves of one tile of the pattern',
      cn: '选择组成图案单元的曲线',
      tw: '選取組成圖案單元的曲線',
      ru: 'Выберите кривые одного элемента образца',
    },
    'noun.customizationHatchPattern.selectBasePoint': {
      en: 'Specify the base point of the tile',
      cn: '指定图案单元的基点',
      tw: '指定圖案單元的基點',
      ru: 'Укажите базовую точку элемента',
    },
    'noun.customizationHatchPattern.specifiesTheHorizontalRepeatSpacing': {
      en: 'Specify the horizontal spacing, or its first point',
      cn: '指定水平重复间距，或其第一点',
      tw: '指定水平重複間距，或其第一點',
      ru: 'Укажите шаг по горизонтали или его первую точку',
    },
    'noun.customizationHatchPattern.specifiesTheHorizontalRepeatSpacingNextPoint': {
      en: 'Specify the second point of the horizontal spacing',
      cn: '指定水平重复间距的第二点',
      tw: '指定水平重複間距的第二點',
      ru: 'Укажите вторую точку шага по горизонтали',
    },
    'noun.customizationHatchPattern.specifiesTheVerticalRepeatSpacing': {
      en: 'Specify the vertical spacing, or its first point',
      cn: '指定垂直重复间距，或其第一点',
      tw: '指定垂直重複間距，或其第一點',
      ru: 'Укажите шаг по вертикали или его первую точку',
    },
    'noun.customizationHatchPattern.specifiesTheVerticalRepeatSpacingNextPoint': {
      en: 'Specify the second point of the vertical spacing',
      cn: '指定垂直重复间距的第二点',
      tw: '指定垂直重複間距的第二點',
      ru: 'Укажите вторую точку шага по вертикали',
    },
    'noun.customizationHatchPattern.inputPatternName': {
      en: 'Name of the pattern',
      cn: '输入图案名称',
      tw: '輸入圖案名稱',
      ru: 'Имя образца',
    },
    'noun.customizationHatchPattern.createPatternComplete': {
      en: 'Hatches can use the pattern “{A}” now.',
      cn: '图案“{A}”已创建，可用于填充。',
      tw: '圖案「{A}」已建立，可用於填充線。',
      ru: 'Образец «{A}» создан, им можно штриховать.',
    },
    'cmd.hatchPattern.nameTaken': {
      en: 'There is a pattern “{A}” already.',
      cn: '图案“{A}”已存在。',
      tw: '圖案「{A}」已存在。',
      ru: 'Образец «{A}» уже есть.',
    },
  },
})
