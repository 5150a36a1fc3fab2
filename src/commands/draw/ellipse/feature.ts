/*
 * Registers the ellipse commands with their keys, tools, icons and texts in four languages. The
 * steps and keywords of the drawing stages quote the 'cmd.ellipse' ids as plain strings, so an id
 * has to change in both places at once.
 */
import { feature } from '#common/feature.ts'
import { DrawEllipseArcCmd, DrawEllipseCmd } from './drawEllipseCmd.ts'

/**
 * The command names hold the parts together: the tools run them, the icons use them as keys, and
 * the titles carry them after 'cmd.'. The name 'drawEllipseArc' reaches further, because the first
 * step of the ellipse command triggers it for the keyword A. Renaming it here alone would leave
 * that keyword without its command.
 */
export default feature({
  commands: [
    { name: 'drawEllipse', keys: ['EL'], cmd: DrawEllipseCmd },
    { name: 'drawEllipseArc', keys: ['EA'], cmd: DrawEllipseArcCmd },
  ],
  tools: [
    { place: 'home.draw', order: 7, item: { action: { cmd: 'drawEllipse' } } },
    { place: 'home.draw', order: 13, item: { action: { cmd: 'drawEllipseArc' } } },
  ],
  icons: {
    drawEllipse: 'M21 12a9 5.5 0 1 1-18 0 9 5.5 0 0 1 18 0zM11 11h2v2h-2z',
    drawEllipseArc: 'M5 16.5C2.5 10 8 6 13 6.5s8 5 5.5 9M4 16.5h2v2H4zM17.5 15.5h2v2h-2z',
  },
  messages: {
    'cmd.drawEllipse': { en: 'Ellipse', cn: '椭圆', tw: '橢圓', ru: 'Эллипс' },
    'cmd.drawEllipseArc': { en: 'Elliptical arc', cn: '椭圆弧', tw: '橢圓弧', ru: 'Эллиптическая дуга' },
    'cmd.ellipse.arc': { en: 'Arc', cn: '圆弧', tw: '弧', ru: 'Дуга' },
    'cmd.ellipse.center': { en: 'Center', cn: '中心点', tw: '中心點', ru: 'Центр' },
    'cmd.ellipse.centerOf': {
      en: 'center of the ellipse',
      cn: '椭圆的中心点',
      tw: '橢圓的中心點',
      ru: 'центр эллипса',
    },
    'cmd.ellipse.axisEnd': { en: 'end of an axis', cn: '轴的端点', tw: '軸的端點', ru: 'конец оси' },
    'cmd.ellipse.firstEnd': {
      en: 'first end of an axis',
      cn: '轴的第一个端点',
      tw: '軸的第一端點',
      ru: 'первый конец оси',
    },
    'cmd.ellipse.secondEnd': {
      en: 'other end of the axis',
      cn: '轴的另一个端点',
      tw: '軸的另一端點',
      ru: 'другой конец оси',
    },
    'cmd.ellipse.otherAxis': {
      en: 'half the length of the other axis',
      cn: '另一条半轴的长度',
      tw: '另一條半軸的長度',
      ru: 'половина длины другой оси',
    },
    'cmd.ellipse.tiltOf': {
      en: 'rotation of the circle about the axis',
      cn: '圆绕长轴旋转的角度',
      tw: '圓繞長軸旋轉的角度',
      ru: 'поворот окружности вокруг оси',
    },
    'cmd.ellipse.arcStart': {
      en: 'start of the arc',
      cn: '椭圆弧的起点角度',
      tw: '橢圓弧的起點角度',
      ru: 'начало дуги',
    },
    'cmd.ellipse.arcEnd': { en: 'end of the arc', cn: '椭圆弧的端点角度', tw: '橢圓弧的端點角度', ru: 'конец дуги' },
  },
})
