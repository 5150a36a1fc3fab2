/*
 * Describes the projection tool to the viewer as plain data: the class that runs it, its entry in
 * the display toolbar and its texts in four languages. The class is registered under the same
 * identifier by which its dialog is opened and its jig is looked up. The toolbar entry holds no
 * text itself, only a key that has to be among the messages.
 */
import { DISPLAYFUNCID, JIGID } from '../../model/ids.ts'
import { toolFeature } from '../../viewer/feature.ts'
import { ProjectionJig } from './projectionJig.ts'

/**
 * Each view has two texts: `projection.FRONT` names the side, `projection.view.FRONT` the plane,
 * here XZ. TOP goes with XY and LEFT with YZ in the same way.
 */
export default toolFeature({
  tools: { [JIGID.PROJECTION]: ProjectionJig },
  toolbar: {
    display: {
      id: JIGID.DISPLAY,
      func: [{ id: DISPLAYFUNCID.PROJECTION, message: 'projection.open', order: 6 }],
    },
  },
  messages: {
    'projection.open': { en: 'Views as drawings …', cn: '投影视图…', tw: '投影視圖…', ru: 'Виды чертежом …' },
    'viewer3d.panel.projection': {
      en: 'Views as drawings',
      cn: '投影视图',
      tw: '投影視圖',
      ru: 'Виды чертежом',
    },
    'projection.openProj': { en: 'Show the drawings', cn: '显示投影', tw: '顯示投影', ru: 'Показывать чертежи' },
    'projection.all': { en: 'Whole model', cn: '整个模型', tw: '整個模型', ru: 'Вся модель' },
    'projection.selected': { en: 'One part', cn: '单个零件', tw: '單一零件', ru: 'Одна деталь' },
    'projection.hideOtherSolid': {
      en: 'Hide the others',
      cn: '隐藏其他零件',
      tw: '隱藏其他零件',
      ru: 'Скрыть остальные',
    },
    'projection.mouseTip.selSolid': {
      en: 'Click the part to draw.',
      cn: '单击要投影的零件。',
      tw: '按一下要投影的零件。',
      ru: 'Щёлкните деталь, которую нужно начертить.',
    },
    'projection.wait': { en: 'Drawing …', cn: '正在投影……', tw: '正在投影……', ru: 'Строятся виды …' },
    'projection.threeViews': { en: 'All', cn: '三视图', tw: '三視圖', ru: 'Все' },
    'projection.FRONT': { en: 'Front', cn: '前', tw: '前', ru: 'Спереди' },
    'projection.TOP': { en: 'Top', cn: '上', tw: '上', ru: 'Сверху' },
    'projection.LEFT': { en: 'Left', cn: '左', tw: '左', ru: 'Слева' },
    'projection.view.FRONT': { en: 'XZ plane projection', cn: 'XZ平面投影', tw: 'XZ平面投影', ru: 'Проекция на XZ' },
    'projection.view.TOP': { en: 'XY plane projection', cn: 'XY平面投影', tw: 'XY平面投影', ru: 'Проекция на XY' },
    'projection.view.LEFT': { en: 'YZ plane projection', cn: 'YZ平面投影', tw: 'YZ平面投影', ru: 'Проекция на YZ' },
  },
})
