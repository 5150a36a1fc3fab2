/*
 * Supplies the names of the object snap kinds and the polar tips in four languages, and ties the
 * life of the view's snap helper to that of the editor. The part after `noun.snap.` is the kind
 * itself: other code builds the key from it, so a kind without an entry here has no name to show.
 */
import { feature } from '#common/feature.ts'

export default feature({
  premount(editor) {
    // The view is taken now, so the listener needn't ask an unmounted editor for it. Its
    // `snapUtil` is read only when the event comes, so the one in place then is destroyed.
    const { drawingView: view } = editor
    editor.events.unMounted.onceEventListener(() => view.snapUtil.destroy())
  },
  messages: {
    'noun.snap.point': { en: 'Node', cn: '节点', tw: '節點', ru: 'Узел' },
    'noun.snap.end': { en: 'Endpoint', cn: '端点', tw: '端點', ru: 'Конечная точка' },
    'noun.snap.mid': { en: 'Midpoint', cn: '中点', tw: '中點', ru: 'Середина' },
    'noun.snap.center': { en: 'Center', cn: '圆心', tw: '中心點', ru: 'Центр' },
    'noun.snap.geoCenter': { en: 'Geometric center', cn: '几何中心', tw: '幾何中心', ru: 'Геометрический центр' },
    'noun.snap.quadrant': { en: 'Quadrant', cn: '象限点', tw: '四分點', ru: 'Квадрант' },
    'noun.snap.intersection': { en: 'Intersection', cn: '交点', tw: '交點', ru: 'Пересечение' },
    'noun.snap.insert': { en: 'Insertion point', cn: '插入点', tw: '插入點', ru: 'Точка вставки' },
    'noun.snap.perpendicular': { en: 'Perpendicular', cn: '垂足', tw: '互垂', ru: 'Нормаль' },
    'noun.snap.tangentPoint': { en: 'Tangent', cn: '切点', tw: '相切', ru: 'Касательная' },
    'noun.snap.nearest': { en: 'Nearest', cn: '最近点', tw: '最近點', ru: 'Ближайшая' },
    'noun.snap.parallelPoint': { en: 'Parallel', cn: '平行', tw: '平行', ru: 'Параллель' },
    'noun.snap.extensionPoint': { en: 'Extension', cn: '延长线', tw: '延伸', ru: 'Продолжение' },
    'noun.snap.none': { en: 'None', cn: '无', tw: '無', ru: 'Нет' },
    'tips.snap.polar': { en: 'Polar', cn: '极轴', tw: '極座標', ru: 'Полярная' },
    'tips.snap.relativePolar': { en: 'Relative polar', cn: '相对极轴', tw: '相對極座標', ru: 'Отн. полярная' },
  },
})
