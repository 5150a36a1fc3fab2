/*
 * Tells apart three kinds of object that their class alone does not name, lists the commands that
 * the context menu has for each kind, and puts two switches on the left bar. The kinds that kindOf
 * answers are keys of contextMenu. The switches are named in tools, loaded through barComponents,
 * and draw their pictures and hints from icons and messages, so the names in these tables have to
 * agree.
 */
import { feature } from '#common/feature.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { axisTest } from '../shared/axisLayers.ts'
import { layerNameFor, LayerTranslateKeyEnum } from '../shared/layers.ts'

/**
 * Both conditions count: a circle on the cloud layer is no cloud, and neither is a polyline on
 * another layer. The layer's name is asked for anew with the entity's own drawing rather than kept
 * in a constant.
 */
const isCloud = ({ drawing, layer, typeName }: DbEntity) =>
  typeName === ObjectNameEnum.PolylinePlus &&
  layer?.attrs.name === layerNameFor(LayerTranslateKeyEnum.CLOUD_LINE, drawing)

/** What a right click on an object of a building offers, and the switches for what marks and dimensions do. */
export default feature({
  // The first match wins, so the order of the three questions decides wherever an entity would
  // answer to more than one of them.
  kindOf(entity: DbEntity) {
    // Asked before any layer: an entity with a symbolId is a symbol even when it lies on an axis
    // layer.
    if (entity.attrs.symbolId) return 'symbol'
    if (isCloud(entity)) return 'cloudLine'
    // axisTest takes the drawing first and gives back the test for its entities. An entity that
    // fits none of the three has no kind from here.
    return axisTest(entity.drawing)(entity) ? 'axis' : undefined
  },
  contextMenu: {
    axis: ['axisDimension', 'SINGLE_LINE_TO_WALL', 'modifyAxisLineType'],
    axisDimension: ['addAxisNumber', 'axisHideAndShow', 'deleteAxisDimension', 'mainAttachSwitch'],
    AxisNetDimension: [
      ...['addPointWiseDimension', 'cancelDimension', 'connectDimension', 'equationAnnotation'],
      ...['sizeSelfAdjustment', 'selfAdjust'],
    ],
    wall: ['drawDoorWindow', 'updateWall', 'wallChamfer', 'displayWallLine'],
    customDoorWindow: ['updateDoorWindow', 'doorWindowTag', 'doorwayLine'],
    pillar: ['updatePillar', 'pillarAlignWall'],
    room: ['UPDATE_ROOM', 'createSuite', 'createFloor'],
    positionDimension: ['updatePositionDimension'],
    customCornerPillar: ['drawCornerPillar', 'pillarAlignWall'],
    areaLine: ['archAreaTable', 'areaCalculation', 'addHole', 'delHole'],
    elevator: ['createElevator'],
    frame: ['modifyLabel', 'CONTINUOUS_PDF'],
    cloudLine: ['drawCloudLine'],
    symbol: ['archSymbolLibrary', 'makeDevice'],
    blockReference: ['makeDevice'],
    archText: ['textMerge', 'textReset', 'dzText'],
    archMultiText: ['textMerge', 'textReset', 'dzText'],
  },
  tools: [
    { place: 'left.arch', order: 6.5, item: { type: 'COMPONENT', component: 'DimensionTypeSwitch' } },
    { place: 'left.arch', order: 6.5, item: { type: 'COMPONENT', component: 'DimensionMarkingSwitch' } },
  ],
  barComponents: {
    // The key has to equal the component name given in tools. The import runs when the function is
    // called, so the switch is not loaded together with this table.
    DimensionTypeSwitch: () => import('./DimensionTypeSwitch.tsx'),
    // This switch uses one key, such as arch.dimensionMarking.UP_ADJUST, both as icon name and as
    // message key. Another marking type would need an entry in both tables.
    DimensionMarkingSwitch: () => import('./DimensionMarkingSwitch.tsx'),
  },
  icons: {
    dynamicDimension: 'M4 8h16M8 8l4 5 4-5M4 18h5M7 15.5 9.5 18 7 20.5M20 18h-5M17 15.5 14.5 18l2.5 2.5',
    staticDimension: 'M4 8h16M8 8l4 5 4-5M9 21v-3.5a3 3 0 0 1 6 0V21M7.5 17.5h9V21h-9z',
    'arch.dimensionMarking.SELF_ADJUSTING_OFF': 'M4 17h16M7 14v6M17 14v6M9 10h6M5 5l14 9',
    'arch.dimensionMarking.UP_ADJUST': 'M4 17h16M7 14v6M17 14v6M12 13V4M8.5 7.5 12 4l3.5 3.5',
    'arch.dimensionMarking.DOWN_ADJUST': 'M4 7h16M7 4v6M17 4v6M12 11v9M8.5 16.5 12 20l3.5-3.5',
  },
  messages: {
    'arch.dimensionMarking.SELF_ADJUSTING_OFF': {
      en: 'Narrow dimension texts stay in their place; press to move them up',
      cn: '尺寸自调：关闭，点击切换为向上调整',
      tw: '尺寸自調：關閉，點擊切換為向上調整',
      ru: 'Тексты узких размеров остаются на месте; нажмите, чтобы сдвигать их вверх',
    },
    'arch.dimensionMarking.UP_ADJUST': {
      en: 'Narrow dimension texts move up; press to move them down',
      cn: '尺寸自调：向上调整，点击切换为向下调整',
      tw: '尺寸自調：向上調整，點擊切換為向下調整',
      ru: 'Тексты узких размеров сдвигаются вверх; нажмите, чтобы сдвигать их вниз',
    },
    'arch.dimensionMarking.DOWN_ADJUST': {
      en: 'Narrow dimension texts move down; press to leave them in place',
      cn: '尺寸自调：向下调整，点击关闭',
      tw: '尺寸自調：向下調整，點擊關閉',
      ru: 'Тексты узких размеров сдвигаются вниз; нажмите, чтобы оставлять их на месте',
    },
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
