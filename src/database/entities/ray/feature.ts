import { feature } from '#common/feature.ts'
import { DbRay } from './ray.ts'

export default feature({
  classes: [DbRay],
  messages: {
    'noun.property.basePointCoordinate': {
      en: 'Base point {c}',
      cn: '基点 {c} 坐标',
      tw: '基點 {c} 座標',
      ru: 'Базовая точка {c}',
    },
    'noun.property.secondPointCoordinates': {
      en: 'Second point {c}',
      cn: '第二点 {c} 坐标',
      tw: '第二點 {c} 座標',
      ru: 'Вторая точка {c}',
    },
    'noun.property.directionVectorCoordinate': {
      en: 'Direction vector {c}',
      cn: '方向矢量 {c} 坐标',
      tw: '方向向量 {c} 座標',
      ru: 'Вектор направления {c}',
    },
  },
})
