/*
 * Registers the coordinate dimension as a custom class and supplies the labels for its kind and
 * its property rows in four languages. The keys ending in measure and construction are put
 * together from the position type in getProperty, so they must match the POSITION_TYPE values.
 */
import { feature } from '#common/feature.ts'
import { DbPositionDimension } from './positionDimension.ts'

export default feature({
  customClasses: [DbPositionDimension],
  messages: {
    'kind.positionDimension': { en: 'Coordinates of a point', cn: '坐标标注', tw: '座標標註', ru: 'Координаты точки' },
    'arch.positionDimension.type': { en: 'Kind of coordinates', cn: '坐标类型', tw: '座標類型', ru: 'Вид координат' },
    'arch.positionDimension.measure': { en: 'Survey', cn: '测量坐标', tw: '測量座標', ru: 'Геодезические' },
    'arch.positionDimension.construction': { en: 'Site grid', cn: '施工坐标', tw: '施工座標', ru: 'Строительные' },
    'arch.positionDimension.north': { en: 'To the north', cn: '北向坐标', tw: '北向座標', ru: 'На север' },
    'arch.positionDimension.east': { en: 'To the east', cn: '东向坐标', tw: '東向座標', ru: 'На восток' },
    'arch.positionDimension.precision': { en: 'Decimals', cn: '小数位数', tw: '小數位數', ru: 'Знаков после запятой' },
  },
})
