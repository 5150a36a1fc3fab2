/*
 * Bundles the object classes for ducts, flanges and upright ducts with their display texts into
 * one feature, which is exported as the default.
 */
import { feature } from '#common/feature.ts'
import { DbAirDuct } from './airDuct.ts'
import { DbFlange } from './flange.ts'
import { DbStandAirDuct, DbStandDuctBorder } from './standAirDuct.ts'

/**
 * A text is found by its key: the height field in ductFields names
 * 'hvac.airDuct.centerLineElevation', so renaming that key here would leave the field without its
 * label.
 */
export default feature({
  customClasses: [DbAirDuct, DbFlange, DbStandAirDuct, DbStandDuctBorder],
  messages: {
    'kind.airDuct': { en: 'Air duct', cn: '风管', tw: '風管', ru: 'Воздуховод' },
    'kind.flange': { en: 'Flange', cn: '法兰', tw: '法蘭', ru: 'Фланец' },
    'kind.standAirDuct': { en: 'Upright duct', cn: '立风管', tw: '立風管', ru: 'Вертикальный воздуховод' },
    'kind.standDuctBorder': {
      en: 'Flange of an upright duct',
      cn: '立风管法兰',
      tw: '立風管法蘭',
      ru: 'Фланец вертикального воздуховода',
    },
    'hvac.airDuct': { en: 'Air duct', cn: '风管', tw: '風管', ru: 'Воздуховод' },
    'hvac.airDuct.centerLineElevation': {
      en: 'Height of its center line',
      cn: '中心标高',
      tw: '中心標高',
      ru: 'Отметка оси',
    },
  },
})
