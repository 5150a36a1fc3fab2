import { newLayer } from '#server/drawings.ts'
import { object } from '#server/sample/architecture/objects.ts'
import type { Pen } from '#server/sample/pen.ts'
import { point } from '#server/sample/records.ts'
import type { Pt } from '#server/sample/regions.ts'

export const SCALE = 100

/** Colour and letters of the systems that the sample shows. */
const systems = {
  给水: ['3', 'WSD_J'],
  热给水: ['1', 'WSD_RJ'],
  污水: ['2', 'WSD_W'],
  雨水: ['4', 'WSD_Y'],
  喷淋: ['6', 'WSD_ZP'],
} as const
export type System = keyof typeof systems

/** The layer of what is drawn of a system, as the pipeline setting names it. */
export const layerOf = (system: System, group = '管线'): string =>
  group === '文字' ? `TEXT_${system}` : `VWT-${system}-${group}`

export function defineLayers(pen: Pen, drawingId: string, groups: readonly string[]): void {
  for (const [system, [color, letters]] of Object.entries(systems))
    for (const group of groups) {
      const name = layerOf(system as System, group)
      const lineType = group === '管线' ? letters : 'Continuous'
      pen.define('layer', name, newLayer(drawingId, { name, color, lineType, lineWeight: -3, desc: '' }))
    }
}

interface PipeValues {
  /** Metres; sloping pipes have two. */
  height?: number | readonly [start: number, end: number]
  /** Of two pipes at one height the one of higher rank passes over the other. */
  rank?: number
  diameter?: number
  /** To the left of a quarter turn. */
  radius?: number
  label?: boolean
  flow?: boolean
}

const LETTERS = 300
/** Clear of the letters in the line. */
const AWAY = 450

/** Answers its identifier, by which devices name it. */
export function pipe(pen: Pen, system: System, from: Pt, to: Pt, values: PipeValues = {}): string {
  const { height = 0, rank = 0, diameter = 25, radius, label = false, flow = false } = values
  const [startElevation, endElevation] = typeof height === 'number' ? [height, height] : height
  const [startPoint, endPoint] = [point(from), point(to)]
  const [dx, dy] = [to[0] - from[0], to[1] - from[1]]
  const size = Math.hypot(dx, dy)
  const beside = (along: number, aside: number) => ({
    x: (from[0] + to[0]) / 2 + (dx * along - dy * aside) / size,
    y: (from[1] + to[1]) / 2 + (dy * along + dx * aside) / size,
  })
  const degrees = (Math.atan2(dy, dx) * 180) / Math.PI
  const rotate = degrees > 90 ? degrees - 180 : degrees <= -90 ? degrees + 180 : degrees
  const text = {
    position: beside(0, AWAY),
    rotate,
    fontSize: LETTERS,
    delta: JSON.stringify([{ insert: `DN${diameter}` }]),
    alignment: 'middle',
    verticalMode: 2,
    textStyleId: pen.id('textStyle', 'Water'),
    layerId: pen.id('layer', layerOf(system, '文字')),
  }
  const arc = radius ? { type: 'arc', radius, isLargeArc: false, isSweep: false } : { type: 'line' }
  const props = {
    type: system,
    pipeItem: { ...arc, startPoint, endPoint, startWidth: 0, endWidth: 0 },
    points: [startPoint, endPoint],
    startElevation,
    endElevation,
    shelter: rank,
    diameter,
    lineWeight: 0.5,
    disToBaseLine: AWAY - LETTERS,
    diameterTxtH: LETTERS,
    drawingRatio: SCALE,
    ...(label && { labelPipeDim: true, text }),
    ...(flow && { showPipeFlow: true, pipeFlowLine: [beside(-500, 0), beside(500, 0)] }),
  }
  return pen.draw(layerOf(system), object('waterPipe', props))[0]
}

/** What a file in `parts/` adds to the sample: the groups of layers that it needs and what it draws. */
export interface Part {
  layers: readonly string[]
  draw(pen: Pen): void
}
export const part = (value: Part): Part => value
