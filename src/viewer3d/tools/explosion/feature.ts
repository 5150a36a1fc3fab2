/*
 * Registers the exploded view with the viewer: the jig that does the work, a toolbar button that
 * leads to it, and the texts in four languages. It holds no state and moves nothing itself.
 */
import { JIGID } from '../../model/ids.ts'
import { toolFeature } from '../../viewer/feature.ts'
import { ExplodedViewJig } from './explodedViewJig.ts'

/**
 * The jig and its button are tied by the same id, so the two have to change together. The button
 * names its text by a key, which has to stay among the messages below.
 */
export default toolFeature({
  tools: { [JIGID.EXPLODEDVIEW]: ExplodedViewJig },
  toolbar: {
    explodedView: {
      id: JIGID.EXPLODEDVIEW,
      message: 'viewer3d.explodedView',
      icon: 'M9 9h6v6H9zM4 8V4h4M16 4h4v4M20 16v4h-4M8 20H4v-4M4 4l3 3M20 4l-3 3M20 20l-3-3M4 20l3-3',
      order: 40,
      // A single part has nothing to move away from: its center is the center of the model, which
      // makes its distance 0. While models are compared there is no button either.
      isThere: (view) => view.sceneView.meshDataMap.size > 1 && !view.isCompare,
    },
  },
  messages: {
    'viewer3d.explodedView': { en: 'Exploded view', cn: '爆炸图', tw: '爆炸圖', ru: 'Разнесённый вид' },
    'viewer3d.exploded.free_explosion': {
      en: 'Free explosion',
      cn: '自由爆炸',
      tw: '自由爆炸',
      ru: 'Свободное разнесение',
    },
    'viewer3d.exploded.advanced_explosion': {
      en: 'Advanced explosion',
      cn: '高级爆炸',
      tw: '進階爆炸',
      ru: 'По сборкам',
    },
    'viewer3d.exploded.center': { en: 'Central explosion', cn: '中心爆炸', tw: '中心爆炸', ru: 'От центра' },
    'viewer3d.exploded.x': { en: 'Explosion along the x-axis', cn: '沿x轴爆炸', tw: '沿x軸爆炸', ru: 'Вдоль оси x' },
    'viewer3d.exploded.y': { en: 'Explosion along the y-axis', cn: '沿y轴爆炸', tw: '沿y軸爆炸', ru: 'Вдоль оси y' },
    'viewer3d.exploded.z': { en: 'Explosion along the z-axis', cn: '沿z轴爆炸', tw: '沿z軸爆炸', ru: 'Вдоль оси z' },
    'viewer3d.exploded.level_1': { en: 'Level 1', cn: '一级', tw: '一級', ru: 'Уровень 1' },
    'viewer3d.exploded.level_2': { en: 'Level 2', cn: '二级', tw: '二級', ru: 'Уровень 2' },
    'viewer3d.exploded.level_3': { en: 'Level 3', cn: '三级', tw: '三級', ru: 'Уровень 3' },
    'viewer3d.exploded.level_4': { en: 'Level 4', cn: '四级', tw: '四級', ru: 'Уровень 4' },
    'viewer3d.exploded.level_5': { en: 'Level 5', cn: '五级', tw: '五級', ru: 'Уровень 5' },
    'viewer3d.exploded.intensity': { en: 'Distance', cn: '爆炸强度', tw: '爆炸強度', ru: 'Расстояние' },
  },
})
