/*
 * Registers one panel, for placing dimensions point by point, under two keys, together with the
 * messages it shows.
 */
import { feature } from '#common/feature.ts'
import { WsdDlgKeyEnum } from '#common/program/panelKeys.ts'

/**
 * Both keys share this loader, so either opens the same component. The dynamic import keeps the
 * panel's code from loading before it is asked for.
 */
const panel = () => import('./PointWisePanel.tsx')

/** Commands that place dimensions point by point open it, and hear every change of it. */
export default feature({
  panels: { pointWiseDimension: panel, [WsdDlgKeyEnum.POINT_WISE_PANEL]: panel },
  messages: {
    'noun.pointWiseDimension': {
      en: 'Dimensions point by point',
      cn: '逐点标注',
      tw: '逐點標註',
      ru: 'Размеры по точкам',
    },
    'pointWise.direction': { en: 'Direction', cn: '方向', tw: '方向', ru: 'Направление' },
    'pointWise.freedom': { en: 'Any', cn: '自由', tw: '自由', ru: 'Любое' },
    'pointWise.horizontal': { en: 'Horizontal', cn: '水平', tw: '水平', ru: 'По горизонтали' },
    'pointWise.vertical': { en: 'Vertical', cn: '垂直', tw: '垂直', ru: 'По вертикали' },
    'pointWise.usual': { en: 'Of the discipline', cn: '专业默认', tw: '專業預設', ru: 'По разделу' },
    'pointWise.style': { en: 'Dimension style', cn: '标注样式', tw: '標註型式', ru: 'Размерный стиль' },
  },
})
