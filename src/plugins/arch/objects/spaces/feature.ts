/*
 * Registers the three classes of spaces as one feature, along with the texts that they show in
 * four languages. The property rows in floor.ts refer to these texts by key.
 */
import { feature } from '#common/feature.ts'
import { DbFloor } from './floor.ts'
import { DbRoom } from './room.ts'
import { DbSuite } from './suite.ts'

export default feature({
  customClasses: [DbRoom, DbSuite, DbFloor],
  messages: {
    // A number follows.
    'arch.newName.areaLine': { en: 'Area line ', cn: '面积线', tw: '面積線', ru: 'Контур ' },
    'arch.newName.formulaTab': { en: 'Own ', cn: '自定义', tw: '自訂', ru: 'Свои ' },
    'arch.newName.formula': { en: 'Floor area ', cn: '建筑面积', tw: '建築面積', ru: 'Площадь ' },
    'arch.newName.space': { en: 'Space', cn: '空间', tw: '空間', ru: 'Помещение' },
    'kind.suite': { en: 'Suite', cn: '套型', tw: '套型', ru: 'Квартира' },
    'kind.floor': { en: 'Floor', cn: '楼层', tw: '樓層', ru: 'Этаж' },
    'arch.createRoom.broken': { en: 'Not closed', cn: '未闭合', tw: '未閉合', ru: 'Не замкнуто' },
    'arch.room.name': { en: 'Name', cn: '名称', tw: '名稱', ru: 'Название' },
    'arch.room.area': { en: 'Area (m²)', cn: '面积 (m²)', tw: '面積 (m²)', ru: 'Площадь (м²)' },
    'arch.room.floorThickness': { en: 'Floor thickness', cn: '楼板厚度', tw: '樓板厚度', ru: 'Толщина пола' },
    'arch.room.lowerBottom': { en: 'Lowered by', cn: '降板', tw: '降板', ru: 'Понижение' },
    'arch.room.isShowHatch': { en: 'Filled', cn: '显示填充', tw: '顯示填充', ru: 'Заливка' },
    'arch.floor.footprint': { en: 'Footprint (m²)', cn: '占地面积 (m²)', tw: '佔地面積 (m²)', ru: 'Пятно (м²)' },
    'arch.floor.number': { en: 'Storey', cn: '层号', tw: '層號', ru: 'Номер этажа' },
  },
})
