/*
 * Registers the two commands that dimension wall columns and their stirrups, together with their
 * tools, icons and texts. The command modules are given as functions around import(), so
 * registering them doesn't load them; that happens when such a function is called. The rest is
 * plain data, tied together by the command names and message keys used as strings.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { structureTool } from '../../menu/bar.ts'

/**
 * A command name such as wallHoopDimension appears as the name of the command, in its tool, as the
 * key of its icon and after "cmd." in its message, so a new name has to be changed in all of these
 * places. Each message holds its text in four languages under en, cn, tw and ru, and a new one
 * should bring all four. The keys structure.dimensions.corners.ALL and
 * structure.dimensions.corners.WWBZ end in the values of LocateMode in chains.ts, so a mode added
 * there needs a label here, with the same spelling and case.
 */
export default feature({
  commands: [
    { name: 'wallColumnPositionAnno', keys: ['QZDW'], cmd: modelCmd(() => import('./wallColumnPositionAnnoCmd.ts')) },
    { name: 'wallHoopDimension', keys: ['GJBZ'], cmd: modelCmd(() => import('./wallHoopDimensionCmd.ts')) },
  ],
  tools: [
    structureTool('dimensions', 'wallColumnPositionAnno', { leads: true }),
    structureTool('dimensions', 'wallHoopDimension'),
  ],
  icons: {
    wallColumnPositionAnno: 'M8 8h12v4h-8v8H8zM8 4h12M8 2.5v3M20 2.5v3M12 2.5v3M4 8v12M2.5 8h3M2.5 20h3M2.5 12h3',
    wallHoopDimension: 'M5 3.5h14v11H5zM7.5 6h9v6h-9zM5 14.5V21M19 14.5V21M5 18.5h14M3.5 20l3-3M17.5 20l3-3',
  },
  messages: {
    'cmd.wallColumnPositionAnno': {
      en: 'Dimension wall columns',
      cn: '墙柱定位标注',
      tw: '牆柱定位標註',
      ru: 'Привязка пилонов',
    },
    'cmd.wallColumnPositionAnno.help': {
      en: 'Measures wall columns from their axes on one to four sides.',
      cn: '按轴线标注墙柱的定位尺寸，可选一至四边。',
      tw: '按軸線標註牆柱的定位尺寸，可選一至四邊。',
      ru: 'Ставит размеры пилонов от осей с одной, двух, трёх или четырёх сторон.',
    },
    'cmd.wallHoopDimension': {
      en: 'Dimension stirrups',
      cn: '墙柱箍筋标注',
      tw: '牆柱箍筋標註',
      ru: 'Размер хомута',
    },
    'structure.selectTheWallColumnsAndPositioningAxisLinesToBeAnnotated': {
      en: 'Select the wall columns, and the axes from which they are measured',
      cn: '选择需要标注的墙柱及定位轴线',
      tw: '選擇需要標註的牆柱及定位軸線',
      ru: 'Выберите пилоны и оси, от которых ставятся размеры',
    },
    'structure.moveMouseSelectAnnotationPosition': {
      en: 'Move the pointer to the side for the dimensions',
      cn: '移动鼠标选择标注位置',
      tw: '移動滑鼠選擇標註位置',
      ru: 'Укажите сторону для размеров',
    },
    'structure.selectClosedPolyline': {
      en: 'Only closed outlines and walls that stand alone have stirrups to measure',
      cn: '请选择闭合的轮廓线或独立墙体',
      tw: '請選擇閉合的輪廓線或獨立牆體',
      ru: 'Нужен замкнутый контур или отдельная стена',
    },
    'structure.dimensions.pickHoopSide': {
      en: 'Click on the side of the column where the stirrup is dimensioned',
      cn: '点选需要标注箍筋的墙柱边',
      tw: '點選需要標註箍筋的牆柱邊',
      ru: 'Укажите сторону пилона, у которой ставится размер хомута',
    },
    'structure.dimensions.straightSide': {
      en: 'Click on a straight side of the column',
      cn: '请点选墙柱的直边',
      tw: '請點選牆柱的直邊',
      ru: 'Укажите прямую сторону пилона',
    },
    'structure.dimensions.nothing': {
      en: 'Nothing here has a straight edge to measure',
      cn: '所选对象没有可标注的直边',
      tw: '所選物件沒有可標註的直邊',
      ru: 'Здесь нет прямых сторон, которые можно измерить',
    },
    'structure.dimensions.sides': { en: 'Sides', cn: '标注边数', tw: '標註邊數', ru: 'Число сторон' },
    'structure.dimensions.corners': { en: 'Corners', cn: '定位方式', tw: '定位方式', ru: 'Углы' },
    'structure.dimensions.corners.ALL': { en: 'All', cn: '全部角点', tw: '全部角點', ru: 'Все' },
    'structure.dimensions.corners.WWBZ': {
      en: 'Seen from outside',
      cn: '外围标注',
      tw: '外圍標註',
      ru: 'Видимые снаружи',
    },
    'structure.dimensions.lineDistance': {
      en: 'Distance of the line',
      cn: '尺寸线距离',
      tw: '尺寸線距離',
      ru: 'Отступ линии',
    },
    'structure.dimensions.originDistance': {
      en: 'Gap at the edge',
      cn: '起点偏移量',
      tw: '起點偏移量',
      ru: 'Зазор у контура',
    },
    'structure.dimensions.style': { en: 'Dimension style', cn: '标注样式', tw: '標註樣式', ru: 'Размерный стиль' },
    'structure.dimensions.ownStyle': { en: 'Structure', cn: '结构默认', tw: '結構預設', ru: 'Для конструкций' },
  },
})
