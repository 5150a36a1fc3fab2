/*
 * Declares the shared architecture classes with their labels in four languages, and prepares a
 * drawing's layers before it is mounted. Layer lookups go through `findLayer`: without an origin
 * the mechanical lookup is asked first, and with one the request goes straight to the architecture
 * lookup. The fallback sets in on null or undefined only, so an empty identifier from the first
 * lookup would stand as the answer.
 */
import { feature } from '#common/feature.ts'
import type { FindLayerByFunction } from '#database/core/drawing/drawingTypes.ts'
import { getNewLayerAttrs } from '#database/core/tables/layer.ts'
import { findMecLayerIdByFunction, layerStandardManager } from '#database/layers/standards.ts'
import { findLayerIdByFunction, layerListAttr } from './layers.ts'
import { DbSymbolDimension } from './annotation/symbolDimension.ts'
import { DbArchSetting, DbArchTextStyle } from './archSettings.ts'
import { DbNumberSetting } from './numberSetting.ts'
import { DbArchMultiText } from './texts/archMultiText.ts'
import { DbArchText } from './texts/archText.ts'

/** What the drawing's own standard and the mechanical one lack is an architecture layer. */
const findLayer: FindLayerByFunction = (key, drawing, transaction, origin) =>
  (origin ? undefined : findMecLayerIdByFunction(key, drawing, transaction)) ??
  findLayerIdByFunction(key, drawing, transaction, origin)

export default feature({
  classes: [DbSymbolDimension],
  customClasses: [DbArchSetting, DbArchTextStyle, DbNumberSetting, DbArchText, DbArchMultiText],
  messages: {
    'arch.noun.outputScale': { en: 'Output scale', cn: '出图比例', tw: '出圖比例', ru: 'Масштаб вывода' },
    'arch.noun.layoutCorner': { en: 'Layout angle', cn: '布图角度', tw: '佈圖角度', ru: 'Угол листа' },
    'arch.archText.textRotate': { en: 'Text angle', cn: '文字角度', tw: '文字角度', ru: 'Угол текста' },
    'arch.multiText.textAlign': { en: 'Alignment', cn: '对齐方式', tw: '對齊方式', ru: 'Выравнивание' },
    'arch.multiText.align.LEFT': { en: 'Left', cn: '左对齐', tw: '左對齊', ru: 'Слева' },
    'arch.multiText.align.CENTER': { en: 'Center', cn: '居中', tw: '置中', ru: 'По центру' },
    'arch.multiText.align.RIGHT': { en: 'Right', cn: '右对齐', tw: '右對齊', ru: 'Справа' },
    'arch.multiText.width': { en: 'Text width', cn: '文字宽度', tw: '文字寬度', ru: 'Ширина текста' },
    'arch.multiText.lineSpacingFactor': {
      en: 'Line spacing',
      cn: '行距系数',
      tw: '行距係數',
      ru: 'Межстрочный интервал',
    },
    'wsd.common.textHeight': { en: 'Text height', cn: '文字高度', tw: '文字高度', ru: 'Высота текста' },
    'wsd.common.textContent': { en: 'Text', cn: '文字内容', tw: '文字內容', ru: 'Текст' },
  },
  premount({ drawing }) {
    // The map is keyed by name, so a name is registered once. Where a discipline's own standard
    // and the borrowed architecture list share a name, the discipline's item is the one
    // registered, because it enters the map last.
    drawing.registerLayerAttrs([...layerListAttr.values()].map((item) => getNewLayerAttrs(item, drawing)))
    // Hands this drawing's lookups by purpose to `findLayer`.
    layerStandardManager.setDispatcher(drawing, { findLayerIdByFunction: findLayer })
  },
})
