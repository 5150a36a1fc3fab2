import { feature } from '#common/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { axisTest } from '../shared/axisLayers.ts'

/** What a right click on an object of a building offers, and the switch for what marks tell. */
export default feature({
  kindOf(entity: DbEntity) {
    if (entity.attrs.symbolId) return 'symbol'
    return axisTest(entity.drawing)(entity) ? 'axis' : undefined
  },
  contextMenu: {
    axis: ['axisDimension', 'SINGLE_LINE_TO_WALL', 'modifyAxisLineType'],
    axisDimension: ['addAxisNumber', 'axisHideAndShow', 'deleteAxisDimension', 'mainAttachSwitch'],
    AxisNetDimension: ['addPointWiseDimension', 'cancelDimension', 'connectDimension', 'sizeSelfAdjustment'],
    wall: ['drawDoorWindow', 'updateWall', 'wallChamfer', 'displayWallLine'],
    customDoorWindow: ['updateDoorWindow', 'doorWindowTag', 'doorwayLine'],
    pillar: ['updatePillar', 'pillarAlignWall'],
    room: ['UPDATE_ROOM', 'createSuite', 'createFloor'],
    positionDimension: ['updatePositionDimension'],
    archText: ['textMerge', 'textReset', 'dzText'],
    archMultiText: ['textMerge', 'textReset', 'dzText'],
  },
  tools: [{ place: 'left.arch', order: 6.5, item: { type: 'COMPONENT', component: 'DimensionTypeSwitch' } }],
  barComponents: { DimensionTypeSwitch: () => import('./DimensionTypeSwitch.tsx') },
  icons: {
    dynamicDimension: 'M4 8h16M8 8l4 5 4-5M4 18h5M7 15.5 9.5 18 7 20.5M20 18h-5M17 15.5 14.5 18l2.5 2.5',
    staticDimension: 'M4 8h16M8 8l4 5 4-5M9 21v-3.5a3 3 0 0 1 6 0V21M7.5 17.5h9V21h-9z',
  },
  messages: {
    'arch.dimensionType.dynamic': {
      en: 'Marks that are moved show where they stand; press to keep what they say',
      cn: '动态标注：移动标注时更新数值，点击切换为静态标注',
      tw: '動態標註：移動標註時更新數值，點擊切換為靜態標註',
      ru: 'Перемещённые отметки показывают новое место; нажмите, чтобы сохранять их текст',
    },
    'arch.dimensionType.static': {
      en: 'Marks that are moved keep what they say; press to let them follow',
      cn: '静态标注：移动标注时保持数值，点击切换为动态标注',
      tw: '靜態標註：移動標註時保持數值，點擊切換為動態標註',
      ru: 'Перемещённые отметки сохраняют текст; нажмите, чтобы они следовали за местом',
    },
  },
})
