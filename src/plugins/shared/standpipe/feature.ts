/*
 * Registers the standpipe label as a custom class, so that it belongs to the program's object
 * types, and supplies the texts for standpipes and their labels in four languages. Six identifiers
 * under "standpipe.label" end in the names of the label styles from labelShape.ts. Those names are
 * stored, so neither side can be renamed alone without the two drifting apart.
 */
import { feature } from '#common/feature.ts'
import { DbStandpipeDimension } from './standpipeDimension.ts'

/**
 * The flow texts take the start point of a standpipe as its lower end: from start to end reads as
 * upwards, from end to start as downwards. Code that sets the direction has to keep to that order
 * of the points.
 */
export default feature({
  customClasses: [DbStandpipeDimension],
  messages: {
    'standpipe.system': { en: 'System', cn: '系统类型', tw: '系統類型', ru: 'Система' },
    'standpipe.number': { en: 'Number', cn: '立管编号', tw: '立管編號', ru: 'Номер' },
    'standpipe.bottom': { en: 'Height at bottom', cn: '底标高', tw: '底標高', ru: 'Отметка низа' },
    'standpipe.top': { en: 'Height at top', cn: '顶标高', tw: '頂標高', ru: 'Отметка верха' },
    'standpipe.diameter': { en: 'Pipe diameter', cn: '管径', tw: '管徑', ru: 'Диаметр трубы' },
    'standpipe.material': { en: 'Material', cn: '管材', tw: '管材', ru: 'Материал' },
    'standpipe.direction': { en: 'Flow', cn: '水流方向', tw: '水流方向', ru: 'Направление потока' },
    'standpipe.unknown': { en: 'Unknown', cn: '未知', tw: '未知', ru: 'Неизвестно' },
    'standpipe.startPointToEndPoint': { en: 'Upwards', cn: '向上', tw: '向上', ru: 'Вверх' },
    'standpipe.endPointToStartPoint': { en: 'Downwards', cn: '向下', tw: '向下', ru: 'Вниз' },
    'standpipe.radius': { en: 'Drawn radius', cn: '立管半径', tw: '立管半徑', ru: 'Радиус знака' },
    'standpipe.smallRadius': { en: 'Inner radius', cn: '内圆半径', tw: '內圓半徑', ru: 'Внутренний радиус' },
    'standpipe.length': { en: 'Pipe length', cn: '管长', tw: '管長', ru: 'Длина трубы' },
    'standpipe.label.style': { en: 'Style', cn: '标注样式', tw: '標註樣式', ru: 'Вид' },
    'standpipe.label.prefix': { en: 'Prefix', cn: '编号前缀', tw: '編號前綴', ru: 'Префикс' },
    'standpipe.label.leadWire1': { en: 'Number', cn: '引线编号', tw: '引線編號', ru: 'Номер' },
    'standpipe.label.leadWire2': {
      en: 'Number with an arrow',
      cn: '带箭头编号',
      tw: '帶箭頭編號',
      ru: 'Номер со стрелкой',
    },
    'standpipe.label.leadWire3': { en: 'Number, aligned', cn: '对齐编号', tw: '對齊編號', ru: 'Номер с выравниванием' },
    'standpipe.label.circular': { en: 'Number in a circle', cn: '圆圈编号', tw: '圓圈編號', ru: 'Номер в круге' },
    'standpipe.label.pipeDiameter': { en: 'Diameter', cn: '管径', tw: '管徑', ru: 'Диаметр' },
    'standpipe.label.numberAndPipeDiameter': {
      en: 'Number and diameter',
      cn: '编号和管径',
      tw: '編號和管徑',
      ru: 'Номер и диаметр',
    },
  },
})
