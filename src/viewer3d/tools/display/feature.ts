/*
 * Adds the display menu, the button for hiding faces and the opacity tool, with their texts. The
 * menu entries carry the ids that DisplayModeJig takes in changeDisplayMode, which either changes
 * the look or opens a panel. Both buttons give way in a comparison, where DisplaySettingJig sets
 * the look itself.
 */
import { DISPLAYFUNCID, JIGID } from '../../model/ids.ts'
import { type ToolBarSubItem, toolFeature } from '../../viewer/feature.ts'
import type { FileView } from '../../viewer/fileView.ts'
import { DisplayModeJig } from './displayModeJig.ts'
import { HideFaceJig } from './hideFaceJig.ts'
import { OpacityJig } from './opacityJig.ts'

const { COLORING, HIDEFACE, OPACITY, WIREFRAME, WIREFRAMECOLORING, WIREFRAMEHIDE } = DISPLAYFUNCID

/** Files have parts, but no faces that could be told from each other. */
const hasFaces = ({ viewerStore }: FileView) => viewerStore.modelFaceNum > 0

/**
 * The text key is built from the id: 'wireframe' gives 'viewer3d.display.wireframe'. A new entry
 * therefore needs a message under that very key, unless more brings its own.
 */
const item = (id: DISPLAYFUNCID, order: number, more: Partial<ToolBarSubItem> = {}): ToolBarSubItem => ({
  ...{ id, order, message: `viewer3d.display.${id}` },
  ...more,
})
/**
 * An entry that can be shown as the current one. OPACITY and HIDEFACE are plain items, since they
 * open panels.
 */
const look = (id: DISPLAYFUNCID, order: number) =>
  item(id, order, {
    // Until somebody chooses, the store has no mode, and the entry that fits the untouched model
    // counts as on: shaded with edges if there are faces, else just shaded. Choosing WIREFRAME
    // then turns that one off, as the stored mode goes first.
    isOn: (view) => (view.viewerStore.getShowMode ?? (hasFaces(view) ? WIREFRAMECOLORING : COLORING)) === id,
  })

export default toolFeature({
  tools: { [JIGID.DISPLAY]: DisplayModeJig, [JIGID.HIDEFACE]: HideFaceJig, [JIGID.OPACITY]: OpacityJig },
  toolbar: {
    display: {
      id: JIGID.DISPLAY,
      message: 'viewer3d.display',
      icon: 'M12 3l8 4.5v9L12 21l-8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9M14 14l4-2.2M14 17l4-2.2',
      order: 80,
      func: [
        look(COLORING, 1),
        look(WIREFRAMECOLORING, 2),
        look(WIREFRAME, 3),
        look(WIREFRAMEHIDE, 4),
        item(OPACITY, 5),
        item(HIDEFACE, 7, { isThere: hasFaces }),
      ],
      // An empty scene has nothing to draw differently, so at least one part must be there.
      isThere: (view) => view.sceneView.meshDataMap.size > 0 && !view.isCompare,
    },
    hidden: {
      id: JIGID.HIDEFACE,
      message: 'viewer3d.hideFace',
      icon: 'M4 8l8-4 8 4-8 4zM4 8v8l8 4v-8M20 8v3M20 14v2l-2 1M15.5 18.3 12 20',
      order: 60,
      // Hiding faces can be reached here and from the menu above; both use the same id and so the
      // same tool. The menu entry checks for faces by hasFaces, this button by needsFaces.
      isThere: (view) => !view.isCompare,
      needsFaces: true,
    },
  },
  messages: {
    'viewer3d.display': { en: 'Display', cn: '显示模式', tw: '顯示模式', ru: 'Отображение' },
    'viewer3d.display.coloring': { en: 'Shaded', cn: '着色', tw: '著色', ru: 'Закраска' },
    'viewer3d.display.wireframeColoring': {
      en: 'Shaded with edges',
      cn: '带边着色',
      tw: '帶邊著色',
      ru: 'Закраска с рёбрами',
    },
    'viewer3d.display.wireframe': { en: 'Edges', cn: '线框', tw: '線框', ru: 'Рёбра' },
    'viewer3d.display.wireframeHide': {
      en: 'Edges, none hidden',
      cn: '消隐线框',
      tw: '消隱線框',
      ru: 'Только видимые рёбра',
    },
    'viewer3d.display.opacity': { en: 'Translucent …', cn: '透明…', tw: '透明…', ru: 'Прозрачность …' },
    'viewer3d.display.hideFace': { en: 'Hide faces …', cn: '隐藏面…', tw: '隱藏面…', ru: 'Скрыть грани …' },
    'viewer3d.hideFace': { en: 'Hide faces', cn: '隐藏面', tw: '隱藏面', ru: 'Скрыть грани' },
    'viewer3d.hideFace.tip': {
      en: 'Click the faces to look behind them.',
      cn: '单击要隐藏的面。',
      tw: '按一下要隱藏的面。',
      ru: 'Щёлкните грани, чтобы заглянуть за них.',
    },
    'viewer3d.hideFace.count': {
      en: 'Hidden: {count}',
      cn: '已隐藏：{count}',
      tw: '已隱藏：{count}',
      ru: 'Скрыто: {count}',
    },
    'viewer3d.hideFace.clear': { en: 'Show them again', cn: '全部显示', tw: '全部顯示', ru: 'Показать снова' },
    'viewer3d.panel.opacity': { en: 'Translucent', cn: '透明', tw: '透明', ru: 'Прозрачность' },
    'viewer3d.opacity.opaque': { en: 'Nothing', cn: '不透明', tw: '不透明', ru: 'Ничего' },
    'viewer3d.opacity.all': { en: 'Everything', cn: '全部', tw: '全部', ru: 'Всё' },
    'viewer3d.opacity.picked': { en: 'What I click', cn: '单击的零件', tw: '按一下的零件', ru: 'Что щёлкну' },
    'viewer3d.opacity.tooLarge': {
      en: 'This model has too many faces to look through.',
      cn: '模型的面过多，无法透明显示。',
      tw: '模型的面過多，無法透明顯示。',
      ru: 'В модели слишком много граней.',
    },
    'viewer3d.opacity.opacity': { en: 'Opacity', cn: '不透明度', tw: '不透明度', ru: 'Непрозрачность' },
  },
})
