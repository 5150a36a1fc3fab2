import { feature } from '#common/feature.ts'
import type { FindLayerByFunction } from '#database/core/drawing/drawingTypes.ts'
import { getNewLayerAttrs } from '#database/core/tables/layer.ts'
import { findMecLayerIdByFunction, layerStandardManager } from '#database/layers/standards.ts'
import { findLayerIdByFunction, layerListAttr } from './layers.ts'
import { DbNumberSetting } from './numberSetting.ts'

/** What the drawing's own standard and the mechanical one lack is an architecture layer. */
const findLayer: FindLayerByFunction = (key, drawing, transaction, origin) =>
  (origin ? undefined : findMecLayerIdByFunction(key, drawing, transaction)) ??
  findLayerIdByFunction(key, drawing, transaction, origin)

export default feature({
  customClasses: [DbNumberSetting],
  premount({ drawing }) {
    drawing.registerLayerAttrs([...layerListAttr.values()].map((item) => getNewLayerAttrs(item, drawing)))
    layerStandardManager.setDispatcher(drawing, { findLayerIdByFunction: findLayer })
  },
})
