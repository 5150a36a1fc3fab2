/*
 * Registers the air valve class with the program, along with its wording in English, simplified
 * and traditional Chinese and Russian. The keys are named as plain strings by the fields,
 * properties and warning in airValve.ts, so one has to be renamed in both places.
 */
import { feature } from '#common/feature.ts'
import { storedNames } from '#common/storedNames.ts'
import { DbAirValve } from './airValve.ts'

/**
 * Rows of `storedNames` run simplified Chinese, English, traditional Chinese, Russian, unlike the
 * messages above them. `isCapName` looks for 风帽 in the name a valve carries, which the first entry
 * of the cap's row contains.
 */
export default feature({
  customClasses: [DbAirValve],
  messages: {
    'kind.ariValve': { en: 'Air valve', cn: '风阀', tw: '風閥', ru: 'Воздушный клапан' },
    'hvac.setting.equipment': { en: 'Equipment', cn: '设备', tw: '設備', ru: 'Оборудование' },
    'hvac.airValve.model': { en: 'Model', cn: '型号', tw: '型號', ru: 'Модель' },
    'hvac.airValve.folder': { en: 'Library folder', cn: '图库目录', tw: '圖庫目錄', ru: 'Папка библиотеки' },
    'hvac.airValve.asWideAsDuct': {
      en: 'In a duct it is as wide as the duct',
      cn: '风管中的阀门与风管同宽',
      tw: '風管中的閥門與風管同寬',
      ru: 'В воздуховоде он такой же ширины, как воздуховод',
    },
    'hvac.airValve.withSides': {
      en: 'Walls of the duct through it',
      cn: '绘制风管边线',
      tw: '繪製風管邊線',
      ru: 'Стенки воздуховода насквозь',
    },
    'hvac.airValve.showCode': { en: 'Code beside it', cn: '标注编号', tw: '標註編號', ru: 'Обозначение рядом' },
    'hvac.airValve.code': { en: 'Code', cn: '编号', tw: '編號', ru: 'Обозначение' },
    ...storedNames([
      ['布置阀门', 'Air valves', '佈置閥門', 'Воздушные клапаны'],
      ['风量调节阀', 'Volume damper', '風量調節閥', 'Регулирующая заслонка'],
      ['防火阀', 'Fire damper', '防火閥', 'Противопожарный клапан'],
      ['风管止回阀', 'Backdraught damper', '風管止回閥', 'Обратный клапан'],
      ['风管软接', 'Soft connection', '風管軟接', 'Гибкая вставка'],
      ['圆形风帽', 'Round cap', '圓形風帽', 'Круглый зонт'],
    ]),
  },
})
