/*
 * Registers the section tool with the viewer: the id of the tool is tied to ProfileJig, a toolbar
 * button is described, and the texts are given in four languages. The same id stands as the key of
 * the class and in the button, so the two have to change together. ProfileJig names some of the
 * text keys itself, such as message.mouseTip12 while it waits for a face, so renaming a key here
 * means renaming it there too.
 */
import { JIGID } from '../../model/ids.ts'
import { toolFeature } from '../../viewer/feature.ts'
import { ProfileJig } from './profileJig.ts'

export default toolFeature({
  tools: { [JIGID.PROFILE]: ProfileJig },
  toolbar: {
    profile: {
      id: JIGID.PROFILE,
      message: 'viewer3d.profile',
      icon: 'M12 3l7 4v9l-7 4-7-4V7zM3 19 21 5M12 12v8M12 12 5 7.5',
      order: 30,
      // True from the first part in the map on. With no parts there is nothing to cut: ProfileJig
      // gives up as well when the box of the scene is empty.
      isThere: (view) => view.sceneView.meshDataMap.size > 0,
    },
  },
  messages: {
    'viewer3d.profile': { en: 'Section', cn: '剖切', tw: '剖切', ru: 'Сечение' },
    'viewer3d.profile.yz': { en: 'YZ', cn: 'YZ', tw: 'YZ', ru: 'YZ' },
    'viewer3d.profile.xz': { en: 'XZ', cn: 'XZ', tw: 'XZ', ru: 'XZ' },
    'viewer3d.profile.xy': { en: 'XY', cn: 'XY', tw: 'XY', ru: 'XY' },
    'viewer3d.profile.select_plane': { en: 'Face', cn: '选择面', tw: '選擇面', ru: 'Грань' },
    'viewer3d.profile.negate': { en: 'Other side', cn: '反向', tw: '反向', ru: 'Другая сторона' },
    'viewer3d.profile.canSelectPoint': { en: 'Through a point', cn: '通过点', tw: '通過點', ru: 'Через точку' },
    'viewer3d.profile.displayCover': { en: 'Fill the cut', cn: '显示剖面', tw: '顯示剖面', ru: 'Заливка сечения' },
    'viewer3d.profile.showPlane': { en: 'Show the plane', cn: '显示平面', tw: '顯示平面', ru: 'Показать плоскость' },
    'viewer3d.profile.showController': {
      en: 'Show the handle',
      cn: '显示控制器',
      tw: '顯示控制器',
      ru: 'Показать манипулятор',
    },
    'viewer3d.profile.position': { en: 'Position', cn: '位置', tw: '位置', ru: 'Положение' },
    'viewer3d.profile.normalOffset': {
      en: 'Distance from the origin',
      cn: '到原点的距离',
      tw: '到原點的距離',
      ru: 'Расстояние от начала',
    },
    'viewer3d.profile.angle': { en: 'Angle', cn: '角度', tw: '角度', ru: 'Угол' },
    'message.mouseTip12': { en: 'Pick a flat face', cn: '请选择平面', tw: '請選擇平面', ru: 'Укажите плоскую грань' },
    'message.mouseTipOfProfile': {
      en: 'The cut is being measured …',
      cn: '正在计算剖面…',
      tw: '正在計算剖面…',
      ru: 'Сечение измеряется …',
    },
  },
})
