/*
 * Makes the water pipe and its break mark known to the program, with their texts in four
 * languages. The two belong together: a break mark looks for the pipe that is open at it, and the
 * pipe lists the marks in pairs.
 */
import { feature } from '#common/feature.ts'
import { DbBrokenPipeSymbol } from './brokenSymbol.ts'
import { DbWaterPipe } from './waterPipe.ts'

/**
 * Nothing here ties an opening to its marks. Each mark adds that follower to its drawing when it
 * is initialized, and the follower recognizes pipes and marks by their classes. The keys are
 * matched as written, so their mixed capitals, as in 'ModelDiagram' beside 'modelType', have to be
 * kept. A new text takes the same four entries as the others: en, cn, tw and ru.
 */
export default feature({
  customClasses: [DbWaterPipe, DbBrokenPipeSymbol],
  messages: {
    'kind.brokenPipeSymbol': { en: 'Break mark', cn: '断管符号', tw: '斷管符號', ru: 'Знак обрыва' },
    'wsd.waterPipe.modelType': { en: 'Kind of drawing', cn: '模型类型', tw: '模型類型', ru: 'Вид чертежа' },
    'wsd.waterPipe.ModelDiagram': { en: 'Plan', cn: '平面图', tw: '平面圖', ru: 'План' },
    'wsd.waterPipe.SystemDiagram': { en: 'System diagram', cn: '系统图', tw: '系統圖', ru: 'Схема системы' },
    'wsd.waterPipe.systemType': { en: 'System', cn: '系统类型', tw: '系統類型', ru: 'Система' },
    'wsd.waterPipe.flowDirection': { en: 'Flow', cn: '水流方向', tw: '水流方向', ru: 'Направление потока' },
    'wsd.waterPipe.startPointToEndPoint': {
      en: 'From start to end',
      cn: '起点到终点',
      tw: '起點到終點',
      ru: 'От начала к концу',
    },
    'wsd.waterPipe.endPointToStartPoint': {
      en: 'From end to start',
      cn: '终点到起点',
      tw: '終點到起點',
      ru: 'От конца к началу',
    },
    'wsd.waterPipe.unknown': { en: 'Unknown', cn: '未知', tw: '未知', ru: 'Неизвестно' },
    'wsd.waterPipe.occlusionPriority': {
      en: 'Crossing rank',
      cn: '遮挡优先级',
      tw: '遮擋優先級',
      ru: 'Приоритет пересечения',
    },
    'wsd.waterPipe.pipeLength': { en: 'Pipe length', cn: '管长', tw: '管長', ru: 'Длина трубы' },
    'wsd.startPoint.elevation': { en: 'Height at start', cn: '起点标高', tw: '起點標高', ru: 'Отметка начала' },
    'wsd.endPoint.elevation': { en: 'Height at end', cn: '终点标高', tw: '終點標高', ru: 'Отметка конца' },
    'wsd.pipe.diameter': { en: 'Pipe diameter', cn: '管径', tw: '管徑', ru: 'Диаметр трубы' },
    'wsd.pipeslope.slope': { en: 'Slope', cn: '坡度', tw: '坡度', ru: 'Уклон' },
    'wsd.waterPipe.prefix': { en: 'Prefix', cn: '管径前缀', tw: '管徑前綴', ru: 'Префикс' },
    'wsd.waterPipe.insulation': { en: 'Insulation', cn: '保温层厚度', tw: '保溫層厚度', ru: 'Изоляция' },
    'wsd.waterPipe.labelPipeDim': { en: 'Show its diameter', cn: '标注管径', tw: '標註管徑', ru: 'Показывать диаметр' },
    'wsd.waterPipe.textColor': { en: 'Color of the text', cn: '文字颜色', tw: '文字顏色', ru: 'Цвет надписи' },
    'wsd.waterPipe.showPipeFlow': {
      en: 'Show the flow',
      cn: '显示水流方向',
      tw: '顯示水流方向',
      ru: 'Показывать поток',
    },
    'wsd.lineWeight': { en: 'Drawn width', cn: '线宽', tw: '線寬', ru: 'Ширина линии' },
  },
})
