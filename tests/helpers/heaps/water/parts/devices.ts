/*
 * Draws a sample of devices in two rows below the pipes. Pipes are drawn first, because devices
 * name them by the identifiers that pipe() answers; wells, tanks and extinguishers in turn answer
 * identifiers under which their texts are drawn with pen.inside. Places, heights and numbers are
 * written out by hand, so what is told twice, such as the height of a pipe and of the label on its
 * well, has to be changed together.
 */
import { symbolIdOf } from '#server/library/systemLibrary.ts'
import { object } from '#server/sample/architecture/objects.ts'
import type { Pen } from '#server/sample/pen.ts'
import { point, text } from '#server/sample/records.ts'
import type { Pt } from '#server/sample/regions.ts'
import { layerOf, part, pipe, SCALE } from '../objects.ts'

/** One of each thing that stands on pipes or beside them. */

const symbol = (path: string, name: string) => symbolIdOf('wsd', path, name)
/**
 * What is in more comes last and wins over the scale, by which the fire hydrant gets an sx of 700
 * and an sy of 240.
 */
const placed = ([x, y]: Pt, scale = 1, more: object = {}) => ({
  position: point([x, y]),
  sx: scale,
  sy: scale,
  ...more,
})

/**
 * Both rows lie below the lowest pipes of pipes.ts, which are at -4000.
 */
const onPipes = -5400
/**
 * Rain and the devices beside pipes share this row: the first ends at 5500, the second begins at
 * 7800.
 */
const beside = -7400

function drawOnPipes(pen: Pen): void {
  const y = onPipes
  const supply = pipe(pen, '给水', [-1500, y], [3000, y], { height: 3 })
  // The valve stands at -500 on a pipe from -1500 to 3000, well clear of both ends.
  const gate = { symbolId: symbol('VALVE', '闸阀'), pipeId: supply, horizontalLength: 400, initHorizontalLength: 400 }
  const sizes = { horizontalScale: 1, verticalScale: 1, drawingRatio: SCALE }
  pen.draw(layerOf('给水', '阀门'), object('baseWsdValve', { ...gate, ...sizes }, placed([-500, y], SCALE)))
  const label = { pipeId: supply, diameter: 25, textStyleId: pen.id('textStyle', 'Water') }
  pen.draw(layerOf('给水', '标注'), object('pipeDiameterDimension', label, placed([1500, y + 400])))

  // Two pipes of 1300 that meet at x, for devices that stand between pipes. For 5000 they run from
  // 3700 to 5000 and from 5000 to 6300, and the left one is answered first.
  const parted = (system: '给水' | '喷淋', x: number) => [
    pipe(pen, system, [x - 1300, y], [x, y], { height: 3 }),
    pipe(pen, system, [x, y], [x + 1300, y], { height: 3 }),
  ]
  const connectPipeIds = parted('给水', 5000)
  const valve = object(
    'systemValve',
    { connectPipeIds, pipeId: connectPipeIds[0], elevation: 3, scale: SCALE },
    placed([5000, y], SCALE, { symbolId: symbol('VALVE', '截止阀') }),
  )
  pen.draw(layerOf('给水', '设备'), valve)
  const nozzle = object(
    'nozzle',
    { pipeIds: parted('喷淋', 8300), relativeDrawingRatio: 125, elevation: 3, shelterPipe: true },
    placed([8300, y], 125, { symbolId: symbol('喷头', '闭式喷淋头') }),
  )
  pen.draw(layerOf('喷淋', '喷头'), nozzle)

  // Stands at the end of its one pipe, so the place given here has to be the end point of that
  // pipe.
  const attachment = (customType: string, pipeId: string, at: Pt, symbolId: string) =>
    object(customType, { pipelineIds: [pipeId], scale: SCALE }, placed(at, SCALE, { symbolId }))
  const tap = pipe(pen, '给水', [10_500, y], [12_500, y], { height: 1 })
  pen.draw(layerOf('给水', '设备'), attachment('JLattachments', tap, [12_500, y], symbol('给水附件/平面', '水龙头')))
  const drain = pipe(pen, '污水', [14_000, y], [16_000, y], { diameter: 50 })
  pen.draw(layerOf('污水', '设备'), attachment('PLattachments', drain, [16_000, y], symbol('排水附件/平面', '地漏')))
}

function drawRain(pen: Pen): void {
  const y = beside
  const rain = { height: -0.8, diameter: 300 }
  const between = pipe(pen, '雨水', [-800, y], [2500, y], rain)
  const gully = pipe(pen, '雨水', [2500, y], [5500, y], { ...rain, diameter: 200 })
  // The pipe between the wells is named by both. The order counts: the index gives the numbers Y1
  // and Y2, and the label below takes its well by index.
  const wells: [x: number, pipeIds: string[]][] = [
    [-800, [between]],
    [2500, [between, gully]],
  ]
  const ids = wells.map(([x, pipeIds], i) => {
    const number = `Y${i + 1}`
    const props = { wellDiameter: 700, number, location: '1', pipeType: '雨水', pipeIds, hight: 0 }
    const symbolId = symbol('VWTSYS/室外/井/圆形井', '圆形检查井')
    const [id] = pen.draw(layerOf('雨水', '井'), object('layoutWell', props, placed([x, y], 700, { symbolId })))
    const tag = { type: 'annotation' as const, name: '', format: number, position: point([x, y + 550]), fontSize: 350 }
    // Drawn inside the well, so that the number belongs to it and isn't a text of its own in the
    // drawing.
    pen.inside(id).draw(layerOf('雨水', '井'), {
      ...tag,
      alignment: 'middle',
      verticalMode: 2,
      direction: 0,
      color: '7',
      isVisible: true,
    })
    return id
  })
  // These repeat what the second well and its pipes say: the number Y2 and the height -0.8. The
  // keys also become the list in followed, so an entry added here is followed too.
  const texts = { serialNumber: 'Y2', bottomElevation: '-0.800', topElevation: '0.000' }
  const heights = { type: 4, ...texts, followed: Object.keys(texts), wellId: ids[1] }
  const look = { drawingRatio: SCALE, textHeight: 3, textStyleId: pen.id('textStyle', 'Water') }
  const leader = { turnPoint: point([3200, y - 900]), ...heights, ...look }
  pen.draw(layerOf('雨水', '标注'), object('wellDim', leader, placed([2500, y])))
  pen.draw(layerOf('雨水', '设备'), object('RainwaterInlet', { pipeIds: gully, type: '1' }, placed([5500, y])))
}

function drawBeside(pen: Pen): void {
  const y = beside
  const writing = (at: Pt, height: number, content: string) =>
    text(at, height, content, { align: 'middle', edge: 2, textStyleId: pen.id('textStyle', 'Water') })
  const [fire, water, waste] = [layerOf('喷淋', '设备'), layerOf('给水', '设备'), layerOf('污水', '设备')]

  const extinguisher = {
    symbolId: symbol('VWTSYS/灭火器/手提式干粉灭火器', '手提式干粉灭火器'),
    number: 2,
    scale: SCALE,
  }
  const [id] = pen.draw(fire, object('extinguisher', extinguisher, placed([7800, y], SCALE)))
  pen.inside(id).draw(fire, writing([7800, y - 450], 300, 'MF/ABC4×2'))

  const cabinet = { symbolId: symbol('VWTSYS/平面消火栓', '单栓消火栓'), sx: 700, sy: 240 }
  pen.draw(fire, object('fireHydrant', { elevation: 1.1 }, placed([9800, y], 1, cabinet)))
  pen.draw(water, object('wsdDevice', {}, placed([11_600, y], 1, { symbolId: symbol('设备', '水泵') })))

  const [tank] = pen.draw(waste, object('pool', { length: 4000, width: 1600 }, placed([15_000, y])))
  // The position among the properties stays at zero; the last argument says where the text stands.
  const archText = (content: string, at: Pt) =>
    object(
      'archText',
      {
        ...{ content, fontSize: 3, drawingRatio: SCALE, textStyleId: pen.id('textStyle', 'Water') },
        ...{ alignment: 'middle', verticalMode: 2, position: { x: 0, y: 0 }, rotate: 0 },
      },
      { position: point(at) },
    )
  pen.inside(tank).draw(waste, archText('1#', [14_000, y + 200]), archText('7.367 m³', [14_000, y - 300]))
}

/**
 * Names each group that layerOf gets above. The letters' group is needed even where no pipe has a
 * label, since pipe() looks its layer up for each pipe.
 */
export default part({
  layers: ['管线', '阀门', '设备', '喷头', '井', '标注', '文字'],
  draw(pen) {
    drawOnPipes(pen)
    drawRain(pen)
    drawBeside(pen)
  },
})
