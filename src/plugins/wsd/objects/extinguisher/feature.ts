/*
 * Makes the extinguisher known to the program, together with the texts of its panel in four
 * languages.
 */
import { feature } from '#common/feature.ts'
import { DbExtinguisher } from './extinguisher.ts'

/**
 * The panel builds the keys of the four kinds from the names in ExtinguisherType, such as
 * 'wsd.extinguisher.car' from "car". Renaming a kind there therefore needs the same change here.
 */
export default feature({
  customClasses: [DbExtinguisher],
  messages: {
    'wsd.extinguisher.type': { en: 'Kind', cn: '灭火器类型', tw: '滅火器類型', ru: 'Вид' },
    'wsd.extinguisher.hand': { en: 'Carried', cn: '手提式', tw: '手提式', ru: 'Переносной' },
    'wsd.extinguisher.car': { en: 'On wheels', cn: '推车式', tw: '推車式', ru: 'Передвижной' },
    'wsd.extinguisher.handPressure': {
      en: 'Carried, under pressure',
      cn: '手提贮压式',
      tw: '手提貯壓式',
      ru: 'Переносной закачной',
    },
    'wsd.extinguisher.carPressure': {
      en: 'On wheels, under pressure',
      cn: '推车贮压式',
      tw: '推車貯壓式',
      ru: 'Передвижной закачной',
    },
    'wsd.extinguisher.model': { en: 'Model', cn: '型号', tw: '型號', ru: 'Модель' },
    'wsd.extinguisher.degree': { en: 'Rating', cn: '灭火级别', tw: '滅火級別', ru: 'Ранг' },
    'wsd.extinguisher.number': { en: 'How many', cn: '数量', tw: '數量', ru: 'Сколько' },
    'wsd.extinguisher.row': { en: 'Show each of them', cn: '逐个显示', tw: '逐個顯示', ru: 'Показывать каждый' },
  },
})
