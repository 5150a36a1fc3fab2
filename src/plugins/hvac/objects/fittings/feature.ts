/*
 * Registers the duct fitting classes with the program and names their kinds in four languages.
 * Drawings built with this feature can then create a fitting by its type name.
 */
import { feature } from '#common/feature.ts'
import { DbAirDuctElbow } from './elbow.ts'
import { DbAirDuctFourWay } from './fourWay.ts'
import { DbReducer } from './reducer.ts'
import { DbAirDuctTee } from './tee.ts'
import { DbZigZagBend } from './zigZagBend.ts'

/**
 * Each class has a `kind.` message, and each message has a text for all four languages.
 */
export default feature({
  customClasses: [DbAirDuctElbow, DbAirDuctTee, DbAirDuctFourWay, DbReducer, DbZigZagBend],
  messages: {
    'kind.airDuctElbow': { en: 'Duct elbow', cn: '风管弯头', tw: '風管彎頭', ru: 'Отвод воздуховода' },
    'kind.airDuctTee': { en: 'Duct tee', cn: '风管三通', tw: '風管三通', ru: 'Тройник воздуховода' },
    'kind.airDuctFourWay': { en: 'Duct four-way', cn: '风管四通', tw: '風管四通', ru: 'Крестовина воздуховода' },
    'kind.zigZagBend': { en: 'Offset bend', cn: '乙字弯', tw: '乙字彎', ru: 'Утка' },
    'kind.reducer': { en: 'Duct reducer', cn: '风管变径', tw: '風管變徑', ru: 'Переход воздуховода' },
  },
})
