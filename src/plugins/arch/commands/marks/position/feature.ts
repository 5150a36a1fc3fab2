/*
 * Registers two commands for coordinate marks, one that places them under the key ZB and one that
 * changes them under ZBG, with their tool buttons, icons and texts in four languages. Each command
 * has its own lazy import, so using one does not by itself load the module of the other.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The entry in edits ties updatePositionDimension to positionDimension by name, and the names also
 * return in the tools, the icons and the 'cmd.' messages, so a rename has to reach all these
 * places. The jig builds the labels of its batch switches from 'arch.position.' and the name of
 * the setting: intersect, endPoint, polylineVertex, circleCenter, point and elevationInsertPoint
 * must therefore match the fields of BatchParams letter by letter. In the same group, start and
 * text are the prompts for a single mark, and northFrom and northTo those for showing north, so
 * point labels a switch and is not a prompt.
 */
export default feature({
  commands: [
    { name: 'positionDimension', keys: ['ZB'], cmd: lazyCmd(() => import('./positionDimensionCmd.ts')) },
    {
      name: 'updatePositionDimension',
      keys: ['ZBG'],
      cmd: lazyCmd(() => import('./updatePositionDimensionCmd.ts')),
      spec: { edits: ['positionDimension'] },
    },
  ],
  tools: [
    { place: 'left.arch', order: 8, item: { action: { cmd: 'positionDimension' } } },
    { place: 'left.arch', order: 8, item: { action: { cmd: 'updatePositionDimension' } } },
  ],
  icons: {
    positionDimension: 'M4 20l6-8h10M4 20v0M3 20h2M4 19v2M12 8h2M16 8h2M12 16h2M16 16h2',
    updatePositionDimension: 'M4 20l6-8h10M13 8l2-2 2 2M15 6v4M13 16l2 2 2-2M15 14v4',
  },
  messages: {
    'cmd.positionDimension': { en: 'Coordinates', cn: '坐标标注', tw: '座標標註', ru: 'Координаты' },
    'cmd.updatePositionDimension': {
      en: 'Change coordinates',
      cn: '坐标更新',
      tw: '座標更新',
      ru: 'Изменить координаты',
    },
    'arch.position.start': { en: 'the point', cn: '标注点', tw: '標註點', ru: 'точку' },
    'arch.position.point': { en: 'Point objects', cn: '点', tw: '點', ru: 'Точки' },
    'arch.position.text': { en: 'the place of the text', cn: '文字位置', tw: '文字位置', ru: 'место текста' },
    'arch.position.pickNorth': { en: 'Where north is', cn: '指定北向', tw: '指定北向', ru: 'Направление на север' },
    'arch.position.northFrom': {
      en: 'a north arrow, or a first point',
      cn: '指北针或北向第一点',
      tw: '指北針或北向第一點',
      ru: 'стрелку севера или первую точку',
    },
    'arch.position.northTo': {
      en: 'a point north of it',
      cn: '北向第二点',
      tw: '北向第二點',
      ru: 'точку к северу от неё',
    },
    'arch.position.inMetres': { en: 'In meters', cn: '以米为单位', tw: '以公尺為單位', ru: 'В метрах' },
    'arch.position.northAngle': { en: 'North at', cn: '北向角度', tw: '北向角度', ru: 'Север под углом' },
    'arch.position.startNum': { en: 'Running number', cn: '起始编号', tw: '起始編號', ru: 'Начальный номер' },
    'arch.position.batch': { en: 'Whole selection', cn: '批量标注', tw: '批次標註', ru: 'Всё выбранное' },
    'arch.position.intersect': { en: 'Crossings', cn: '交点', tw: '交點', ru: 'Пересечения' },
    'arch.position.endPoint': { en: 'Ends', cn: '端点', tw: '端點', ru: 'Концы' },
    'arch.position.polylineVertex': { en: 'Corners', cn: '多段线顶点', tw: '聚合線頂點', ru: 'Вершины' },
    'arch.position.circleCenter': { en: 'Centers', cn: '圆心', tw: '圓心', ru: 'Центры' },
    'arch.position.elevationInsertPoint': { en: 'Levels', cn: '标高点', tw: '標高點', ru: 'Отметки' },
    'arch.positionDimension.selectMark': {
      en: 'Click the coordinates to change',
      cn: '点选要修改的坐标标注',
      tw: '點選要修改的座標標註',
      ru: 'Укажите координаты, которые нужно изменить',
    },
    'arch.positionDimension.selectObjects': {
      en: 'Select objects, then press Enter',
      cn: '选择对象，按回车确认',
      tw: '選取物件，按 Enter 確認',
      ru: 'Выберите объекты и нажмите Enter',
    },
    'arch.positionDimension.enterPosition': {
      en: 'Specify the point whose coordinates are shown',
      cn: '输入坐标',
      tw: '輸入座標',
      ru: 'Укажите точку, координаты которой показаны',
    },
    'arch.positionDimension.switchMode': {
      en: 'Other system',
      cn: '切换坐标类型',
      tw: '切換座標類型',
      ru: 'Другая система',
    },
  },
})
