/*
 * Declares the polygon command with its key, its button, its icon and its texts. The name
 * `drawPolygon` ties them together: the tool's action, the icon and the `cmd.drawPolygon` message
 * repeat it, so a rename has to reach them all. The messages under `cmd.polygon` name the ways to
 * draw and what is asked for at each step.
 */
import { feature } from '#common/feature.ts'
import { DrawPolygonCmd } from './drawPolygonCmd.ts'

/**
 * The button shares the place `home.draw` with the point tool and differs from it by order, 6
 * against 10. Each message has the same four languages, en, cn, tw and ru.
 */
export default feature({
  commands: [{ name: 'drawPolygon', keys: ['POL'], cmd: DrawPolygonCmd }],
  tools: [{ place: 'home.draw', order: 6, item: { action: { cmd: 'drawPolygon' } } }],
  icons: {
    drawPolygon: 'M12 3.5 20.5 9.7l-3.2 10H6.7l-3.2-10zM11 11.5h2v2h-2z',
  },
  messages: {
    'cmd.drawPolygon': { en: 'Polygon', cn: '多边形', tw: '多邊形', ru: 'Многоугольник' },
    'cmd.polygon.edge': { en: 'Edge', cn: '边', tw: '邊', ru: 'Сторона' },
    'cmd.polygon.center': { en: 'Center', cn: '中心点', tw: '中心點', ru: 'Центр' },
    'cmd.polygon.inscribed': { en: 'Inscribed in a circle', cn: '内接于圆', tw: '內接於圓', ru: 'Вписанный' },
    'cmd.polygon.circumscribed': {
      en: 'Circumscribed about a circle',
      cn: '外切于圆',
      tw: '外切於圓',
      ru: 'Описанный',
    },
    'cmd.polygon.sides': { en: 'number of sides', cn: '边数', tw: '邊數', ru: 'число сторон' },
    'cmd.polygon.centerOf': {
      en: 'center of the polygon',
      cn: '多边形的中心点',
      tw: '多邊形的中心點',
      ru: 'центр многоугольника',
    },
    'cmd.polygon.corner': {
      en: 'a corner, or the radius',
      cn: '顶点或半径',
      tw: '頂點或半徑',
      ru: 'вершина или радиус',
    },
    'cmd.polygon.sideMiddle': {
      en: 'the middle of a side, or the radius',
      cn: '边的中点或半径',
      tw: '邊的中點或半徑',
      ru: 'середина стороны или радиус',
    },
    'cmd.polygon.edgeStart': {
      en: 'first end of the edge',
      cn: '边的第一个端点',
      tw: '邊的第一端點',
      ru: 'первый конец стороны',
    },
    'cmd.polygon.edgeEnd': {
      en: 'second end of the edge',
      cn: '边的第二个端点',
      tw: '邊的第二端點',
      ru: 'второй конец стороны',
    },
  },
})
