/*
 * Registers the fan class with the program, together with the texts in four languages that its
 * fields use as messages. The rows in storedNames are tuples in the order simplified Chinese,
 * English, traditional Chinese, Russian, unlike the keyed messages above them, so a new row must
 * keep that order or its translations end up under the wrong languages.
 */
import { feature } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { DbFan } from './fan.ts'

export default feature({
  customClasses: [DbFan],
  messages: {
    'kind.fan': { en: 'Fan', cn: '风机', tw: '風機', ru: 'Вентилятор' },
    'hvac.fan.model': { en: 'Model', cn: '型号', tw: '型號', ru: 'Модель' },
    'hvac.fan.softConnection': {
      en: 'Soft connections',
      cn: '软接长度',
      tw: '軟接長度',
      ru: 'Длина гибких вставок',
    },
    'hvac.fan.softSymbol': { en: 'Soft connection', cn: '软接图块', tw: '軟接圖塊', ru: 'Гибкая вставка' },
    'hvac.fan.reducing': { en: 'Reducers', cn: '变径长度', tw: '變徑長度', ru: 'Длина переходов' },
    ...storedNames([
      ['Pa', 'Pa', 'Pa', 'Па'],
      ['管道风机', 'In-duct fans', '管道風機', 'Канальные вентиляторы'],
      ['轴流风机', 'Axial fans', '軸流風機', 'Осевые вентиляторы'],
      ['轴流风机系统', 'Axial fans in diagrams', '軸流風機系統', 'Осевые вентиляторы на схемах'],
      ['轴流式风机', 'Axial fan', '軸流式風機', 'Осевой вентилятор'],
      ['斜流式风机', 'Mixed-flow fan', '斜流式風機', 'Диагональный вентилятор'],
      ['轴流风机图例', 'Axial fan in a diagram', '軸流風機圖例', 'Осевой вентилятор на схеме'],
      ['风机软接', 'Soft connection of a fan', '風機軟接', 'Гибкая вставка вентилятора'],
    ]),
  },
})
