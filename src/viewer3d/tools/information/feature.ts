/*
 * Registers the three information tools: their jigs, their toolbar buttons and the texts for both
 * in four languages. A button and its jig are tied by the same `JIGID`, and a button's `message`
 * is a key of the texts below. Each `isThere` looks at the current view and tells whether its
 * button has something to show. Model information and dimensions are for a view that isn't
 * comparing, while comparison in numbers needs the two sides.
 */
import { JIGID } from '../../model/ids.ts'
import { toolFeature } from '../../viewer/feature.ts'
import { CompareInfoJig } from './compareInfoJig.ts'
import { DimensionJig } from './dimensionJig.ts'
import { InfoJig } from './infoJig.ts'

/**
 * Shared by the buttons for information and comparison, which also have the same `order`.
 */
const icon = 'M12 3a9 9 0 1 0 .01 0zM12 11v6M12 7.5v.01'

/**
 * A new tool needs its entry in `tools`, a button with the same id and a text under the button's
 * `message`. The dimensions button, for example, leads through `JIGID.PMI` to `DimensionJig` and
 * through 'viewer3d.dimensions' to its label.
 */
export default toolFeature({
  tools: { [JIGID.INFO]: InfoJig, [JIGID.COMPAREINFO]: CompareInfoJig, [JIGID.PMI]: DimensionJig },
  toolbar: {
    info: {
      ...{ id: JIGID.INFO, message: 'basicInformation', icon, order: 90 },
      // An empty scene has nothing to count, so at least one part must be in the map.
      isThere: (view) => view.sceneView.meshDataMap.size > 0 && !view.isCompare,
    },
    compareInfo: {
      ...{ id: JIGID.COMPAREINFO, message: 'compareInfo', icon, order: 90 },
      // Asks for the sides themselves, because `CompareInfoJig` takes the parts whose holes it
      // lists from there.
      isThere: (view) => Boolean(view.host.compare?.sides),
    },
    PMI: {
      ...{ id: JIGID.PMI, message: 'viewer3d.dimensions', order: 45 },
      icon: 'M4 4v16M20 4v16M4 12h16M7 9.5 4 12l3 2.5M17 9.5l3 2.5-3 2.5',
      // A list that is missing and one that is empty both give false, so the button doesn't lead
      // to an empty drawing.
      isThere: ({ viewerStore, isCompare }) => !isCompare && Boolean(viewerStore.getDimensions?.length),
    },
  },
  messages: {
    basicInformation: { en: 'Information', cn: '基本信息', tw: '基本資訊', ru: 'Сведения' },
    'basicInformation.table.box': { en: 'Extents', cn: '包围盒', tw: '包圍盒', ru: 'Габариты' },
    'basicInformation.table.volume': { en: 'Volume', cn: '体积', tw: '體積', ru: 'Объём' },
    'basicInformation.table.ocp': {
      en: 'Outline of the largest face',
      cn: '外周长',
      tw: '外周長',
      ru: 'Периметр наибольшей грани',
    },
    'basicInformation.table.totalNumberOfPart': { en: 'Parts', cn: '零件总数', tw: '零件總數', ru: 'Деталей' },
    'basicInformation.table.totalNumberOfUniquePart': {
      en: 'Different parts',
      cn: '不同零件数',
      tw: '不同零件數',
      ru: 'Разных деталей',
    },
    'basicInformation.table.totalNumberOfTriangles': {
      en: 'Triangles',
      cn: '三角面数',
      tw: '三角面數',
      ru: 'Треугольников',
    },
    'basicInformation.table.hole': { en: 'Holes', cn: '孔', tw: '孔', ru: 'Отверстия' },
    compareInfo: { en: 'Comparison in numbers', cn: '对比信息', tw: '比對資訊', ru: 'Сравнение в числах' },
    'compareInfo.similarity': { en: 'Alike', cn: '相似度', tw: '相似度', ru: 'Сходство' },
    'compareInfo.parts': { en: 'Parts', cn: '零件数', tw: '零件數', ru: 'Деталей' },
    'compareInfo.size': { en: 'Bytes', cn: '字节数', tw: '位元組數', ru: 'Байт' },
    'compareInfo.holes': { en: 'Holes', cn: '孔', tw: '孔', ru: 'Отверстия' },
    'compareBasicInfo.xDimension': { en: 'Extent along x', cn: 'X向尺寸', tw: 'X向尺寸', ru: 'Размер по x' },
    'compareBasicInfo.yDimension': { en: 'Extent along y', cn: 'Y向尺寸', tw: 'Y向尺寸', ru: 'Размер по y' },
    'compareBasicInfo.zDimension': { en: 'Extent along z', cn: 'Z向尺寸', tw: 'Z向尺寸', ru: 'Размер по z' },
    'compareBasicInfo.minDimension': { en: 'Smallest extent', cn: '最小尺寸', tw: '最小尺寸', ru: 'Меньший размер' },
    'compareBasicInfo.maxDimension': { en: 'Largest extent', cn: '最大尺寸', tw: '最大尺寸', ru: 'Больший размер' },
    'compareBasicInfo.outerGirth': {
      en: 'Outline of the largest face',
      cn: '外周长',
      tw: '外周長',
      ru: 'Периметр наибольшей грани',
    },
    'compareBasicInfo.volumn': { en: 'Volume', cn: '体积', tw: '體積', ru: 'Объём' },
    'viewer3d.dimensions': { en: 'Dimensions', cn: '尺寸标注', tw: '尺寸標註', ru: 'Размеры' },
  },
})
