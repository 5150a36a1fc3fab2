import { feature } from '#common/feature.ts'

/** Texts of the property palette and the grip menu that several classes share. */
export default feature({
  messages: {
    'noun.property.basePointCoordinate': {
      en: 'Base point {c}',
      cn: '基点 {c} 坐标',
      tw: '基點 {c} 座標',
      ru: 'Базовая точка {c}',
    },
    'noun.property.directionVectorCoordinate': {
      en: 'Direction vector {c}',
      cn: '方向矢量 {c} 坐标',
      tw: '方向向量 {c} 座標',
      ru: 'Вектор направления {c}',
    },
    'noun.property.secondPointCoordinates': {
      en: 'Second point {c}',
      cn: '第二点 {c} 坐标',
      tw: '第二點 {c} 座標',
      ru: 'Вторая точка {c}',
    },
    'noun.routine': { en: 'General', cn: '常规', tw: '常規', ru: 'Общие' },
    'noun.layer': {
      en: '{upper, select, true {Layer} other {layer}}',
      cn: '图层',
      tw: '圖層',
      ru: '{upper, select, true {Слой} other {слой}}',
    },
    'noun.lineType': { en: 'Linetype', cn: '线型', tw: '線型', ru: 'Тип линий' },
    'noun.lineTypeScale': { en: 'Linetype scale', cn: '线型比例', tw: '線型比例', ru: 'Масштаб линий' },
    'noun.lineWeight': { en: 'Lineweight', cn: '线宽', tw: '線寬', ru: 'Вес линий' },
    'noun.opacity': { en: 'Transparency', cn: '透明度', tw: '透明度', ru: 'Прозрачность' },
    'noun.property.geometricShapes': { en: 'Geometry', cn: '几何图形', tw: '幾何圖形', ru: 'Геометрия' },
    'noun.property.positionPointCoordinates': {
      en: 'Position {c}',
      cn: '位置 {c} 坐标',
      tw: '位置 {c} 座標',
      ru: 'Положение {c}',
    },
    'noun.length.default': {
      en: '{upper, select, true {Length} other {length}}',
      cn: '长度',
      tw: '長度',
      ru: '{upper, select, true {Длина} other {длина}}',
    },
    'noun.width.default': {
      en: '{upper, select, true {Width} other {width}}',
      cn: '宽度',
      tw: '寬度',
      ru: '{upper, select, true {Ширина} other {ширина}}',
    },
    'noun.height.default': {
      en: '{upper, select, true {Height} other {height}}',
      cn: '高度',
      tw: '高度',
      ru: '{upper, select, true {Высота} other {высота}}',
    },
    'noun.angular': {
      en: '{upper, select, true {Angle} other {angle}}',
      cn: '角度',
      tw: '角度',
      ru: '{upper, select, true {Угол} other {угол}}',
    },
    'noun.radius': {
      en: '{upper, select, true {Radius} other {radius}}',
      cn: '半径',
      tw: '半徑',
      ru: '{upper, select, true {Радиус} other {радиус}}',
    },
    'noun.property.circleCenterCoordinates': {
      en: 'Center {c}',
      cn: '圆心 {c} 坐标',
      tw: '圓心 {c} 座標',
      ru: 'Центр {c}',
    },
    'noun.property.currentTopPoint': { en: 'Current vertex', cn: '当前顶点', tw: '目前頂點', ru: 'Вершина' },
    'noun.property.topPointCoordinates': {
      en: 'Vertex {c}',
      cn: '顶点 {c} 坐标',
      tw: '頂點 {c} 座標',
      ru: 'Вершина {c}',
    },
    'noun.property.closed': { en: 'Closed', cn: '闭合', tw: '閉合', ru: 'Замкнуто' },
    'noun.vertexEditor.stretch': { en: 'Stretch', cn: '拉伸', tw: '拉伸', ru: 'Растянуть' },
    'noun.vertexEditor.add': { en: 'Add vertex', cn: '添加顶点', tw: '新增頂點', ru: 'Добавить вершину' },
    'noun.vertexEditor.del': { en: 'Delete vertex', cn: '删除顶点', tw: '刪除頂點', ru: 'Удалить вершину' },
  },
})
