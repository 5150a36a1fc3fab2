/*
 * Registers the commands that draw and edit water pipes, with their tool, icon and texts. The code
 * of both commands sits behind dynamic imports, so registering them does not load it.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The names here are used as keys elsewhere. The tool starts its command by name, and the crossing
 * choices build their message keys from their own values: 'pipeliningUp' is looked up as
 * 'wsd.waterPipe.pipeliningUp'. Renaming a choice or a command needs the matching change here.
 */
export default feature({
  commands: [
    { name: 'waterPipe', keys: ['SG'], cmd: lazyCmd(() => import('./waterPipeCmd.ts')) },
    {
      name: 'updateWaterPipe',
      cmd: lazyCmd(() => import('./updateWaterPipeCmd.ts')),
      spec: { edits: ['waterPipe'] },
      internal: true,
    },
  ],
  tools: [{ place: 'left.wsd', order: 1, item: { action: { cmd: 'waterPipe' } } }],
  icons: { waterPipe: 'M3 7h9a4 4 0 0 1 4 4v10M3 13h6a1 1 0 0 1 1 1v7M8 21h10M3 5v10' },
  messages: {
    'cmd.waterPipe': { en: 'Water pipe', cn: '绘制水管', tw: '繪製水管', ru: 'Труба' },
    'cmd.updateWaterPipe': { en: 'Water pipe', cn: '修改水管', tw: '修改水管', ru: 'Труба' },
    'kind.waterPipe': { en: 'Water pipe', cn: '水管', tw: '水管', ru: 'Труба' },
    'wsd.waterPipe.startPoint': {
      en: 'Specify where the pipe begins',
      cn: '指定管线起点',
      tw: '指定管線起點',
      ru: 'Укажите начало трубы',
    },
    'wsd.waterPipe.endPoint': {
      en: 'Specify where the pipe goes, or type its length',
      cn: '指定管线终点，或输入长度',
      tw: '指定管線終點，或輸入長度',
      ru: 'Укажите конец трубы или введите её длину',
    },
    'wsd.waterPipe.height': { en: 'Height', cn: '标高', tw: '標高', ru: 'Отметка' },
    'wsd.waterPipe.crossings': { en: 'Where it crosses', cn: '交叉处理', tw: '交叉處理', ru: 'На пересечениях' },
    'wsd.waterPipe.generatingQuad': { en: 'Joins', cn: '生成四通', tw: '產生四通', ru: 'Соединяется' },
    'wsd.waterPipe.pipeliningUp': { en: 'Passes over', cn: '管线置上', tw: '管線置上', ru: 'Проходит сверху' },
    'wsd.waterPipe.pipeliningDown': { en: 'Passes under', cn: '管线置下', tw: '管線置下', ru: 'Проходит снизу' },
  },
})
