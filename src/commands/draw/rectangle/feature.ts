/*
 * Registers the rectangle command under the key REC, with its button, its icon and, in four
 * languages, the texts its stages ask with.
 */
import { feature } from '#common/feature.ts'
import { DrawRectangleCmd } from './drawRectangleCmd.ts'

/**
 * The button's action finds the command by the name drawRectangle. The cmd.rectangle ids are the
 * strings that rectangleStages.ts passes to its steps and keywords, so an id has to change in both
 * places.
 */
export default feature({
  commands: [{ name: 'drawRectangle', keys: ['REC'], cmd: DrawRectangleCmd }],
  tools: [{ place: 'home.draw', order: 5, item: { action: { cmd: 'drawRectangle' } } }],
  icons: {
    drawRectangle: 'M3 17h2v2H3zM19 5h2v2h-2zM4 17V6h15M20 7v11H5',
  },
  messages: {
    'cmd.drawRectangle': { en: 'Rectangle', cn: '矩形', tw: '矩形', ru: 'Прямоугольник' },
    'cmd.rectangle.size': { en: 'Dimensions', cn: '尺寸', tw: '尺寸', ru: 'Размеры' },
    'cmd.rectangle.rotationOf': { en: 'rotation angle', cn: '旋转角度', tw: '旋轉角度', ru: 'угол поворота' },
    'cmd.rectangle.firstCorner': { en: 'first corner', cn: '第一个角点', tw: '第一個角點', ru: 'первый угол' },
    'cmd.rectangle.otherCorner': { en: 'opposite corner', cn: '另一个角点', tw: '對角點', ru: 'противоположный угол' },
    'cmd.rectangle.length': {
      en: 'length of the rectangle',
      cn: '矩形的长度',
      tw: '矩形的長度',
      ru: 'длина прямоугольника',
    },
    'cmd.rectangle.width': {
      en: 'width of the rectangle',
      cn: '矩形的宽度',
      tw: '矩形的寬度',
      ru: 'ширина прямоугольника',
    },
    'cmd.rectangle.side': {
      en: 'on which side it lies',
      cn: '矩形所在的方向',
      tw: '矩形所在的方向',
      ru: 'сторону расположения',
    },
  },
})
