/*
 * Registers the valves, the sprinkler and the two pipe labels of this folder as custom classes,
 * along with the messages their panels show in four languages.
 */
import { feature } from '#common/feature.ts'
import { DbPipeDiameterDimension } from './diameterDimension.ts'
import { DbPipeLengthDimension } from './lengthDimension.ts'
import { DbNozzle } from './nozzle.ts'
import { DbSystemValve } from './systemValve.ts'
import { DbValve } from './valve.ts'

/**
 * Some of these keys are put together at run time, so a search for the whole key finds no use of
 * it. The fields of DbNozzle append the stored value for a style, as in wsd.nozzle.sideWall, but
 * the name of the enum member for a connect mode, as in wsd.nozzle.UpBelow. A new member of either
 * enum needs a message here in the same spelling, capitals included.
 */
export default feature({
  customClasses: [DbValve, DbSystemValve, DbNozzle, DbPipeDiameterDimension, DbPipeLengthDimension],
  messages: {
    'wsd.valve.length': { en: 'Length on the pipe', cn: '占管长度', tw: '佔管長度', ru: 'Длина на трубе' },
    'wsd.nozzle.style': { en: 'Kind', cn: '喷头形式', tw: '噴頭形式', ru: 'Вид' },
    'wsd.nozzle.close': { en: 'Closed', cn: '闭式', tw: '閉式', ru: 'Закрытый' },
    'wsd.nozzle.open': { en: 'Open', cn: '开式', tw: '開式', ru: 'Открытый' },
    'wsd.nozzle.side': { en: 'To the side', cn: '侧喷', tw: '側噴', ru: 'Боковой' },
    'wsd.nozzle.sideWall': { en: 'At a wall', cn: '边墙型', tw: '邊牆型', ru: 'Пристенный' },
    'wsd.nozzle.connectMode': { en: 'Sprays', cn: '连接方式', tw: '連接方式', ru: 'Распыление' },
    'wsd.nozzle.Up': { en: 'Upwards', cn: '上喷', tw: '上噴', ru: 'Вверх' },
    'wsd.nozzle.Below': { en: 'Downwards', cn: '下喷', tw: '下噴', ru: 'Вниз' },
    'wsd.nozzle.UpBelow': { en: 'Up and down', cn: '上下喷', tw: '上下噴', ru: 'Вверх и вниз' },
    'wsd.nozzle.WaterSpray': { en: 'Mist', cn: '水喷雾', tw: '水噴霧', ru: 'Туман' },
    'wsd.nozzle.VerticalWaterCurtain': {
      en: 'Upright curtain',
      cn: '直立型水幕',
      tw: '直立型水幕',
      ru: 'Завеса вверх',
    },
    'wsd.nozzle.SaggingWaterCurtain': {
      en: 'Hanging curtain',
      cn: '下垂型水幕',
      tw: '下垂型水幕',
      ru: 'Завеса вниз',
    },
    'wsd.pipe.brokenPipeSymbol.flipLR': {
      en: 'Flipped left to right',
      cn: '左右翻转',
      tw: '左右翻轉',
      ru: 'Отражён по горизонтали',
    },
    'wsd.pipe.brokenPipeSymbol.flipUD': {
      en: 'Flipped upside down',
      cn: '上下翻转',
      tw: '上下翻轉',
      ru: 'Отражён по вертикали',
    },
    'wsd.jl.scale': { en: 'Drawing scale', cn: '比例', tw: '比例', ru: 'Масштаб' },
    'wsd.jl.shieldingLine': { en: 'Hides the pipe', cn: '遮挡管线', tw: '遮擋管線', ru: 'Закрывает трубу' },
  },
})
