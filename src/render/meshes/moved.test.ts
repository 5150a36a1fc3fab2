/*
 * Checks for many entity types that moving geometry already in a container gives the same corners
 * as translating the entity and drawing it afresh in a second container. All cases share one
 * drawing, one renderer and one made-up letter. Both containers are read back through the same
 * helper, which first has details built for the view and then turns mesh contents into drawing
 * units, so that the two can be compared corner by corner.
 */
import { expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import { PrecisionLevel } from '#database/core/objects/enums.ts'
import { DbBlockReference } from '#database/entities/block/reference.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import type { Point } from '#geometry/base/types.ts'
import { emptyContainer } from '#testing/container.ts'
import { testDrawing } from '#testing/drawing.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import type { PieceContainer } from './container.ts'
import { GpuRenderer } from '../renderer.ts'

/**
 * Vite resolves this pattern when it transforms the module, so it has to be a literal; with eager
 * the modules are there at once.
 */
const found = import.meta.glob<{ default: Feature }>('../../database/entities/**/feature.ts', { eager: true })
const drawing = testDrawing(Object.values(found).map((module) => module.default))
drawing.fontStore = tinyFonts()
const renderer = new GpuRenderer('#000000')

const p = (x: number, y: number): Point => ({ x, y })
/**
 * The ends are 20 apart, so with a radius of 10 this is half a circle about the origin.
 */
const half = { start: p(10, 0), end: p(-10, 0), isLargeArc: false, isSweep: false }
const wave = [p(0, 0), p(10, 10), p(20, 0), p(30, 10)]
const widths = { startWidth: 2, endWidth: 1 }
const edges = wave.map(({ x, y }, i) => {
  // The remainder closes the outline: after the fourth point comes the first again.
  const { x: x2, y: y2 } = wave[(i + 1) % 4]
  return { typeName: 'line', x1: x, y1: y, x2, y2 }
})
const style = drawing.createTempTextStyle({ name: 'tiny', fileName: 'tiny' })
const text = { fontSize: 5, position: p(3, 4), textStyleId: style.cid }
const hatch = {
  pathGraphics: JSON.stringify([edges]),
  solidFill: false,
  patternScale: 0.1,
  patternAngle: 0.3,
  originPoint: p(0.37, 0.11),
}

const letter = { advance: 1, areas: [{ points: [p(0, 0), p(1, 0), p(0, 1)] }], strokes: [[p(0, 0), p(1, 1)]] }
// Any character gets this one letter, with an area and a stroke, so text yields both without a
// real font.
renderer.glyphs = { getGlyph: () => letter }

/** Corners of all lines and triangles by kind, with what belongs to each. */
function cornersIn(container: PieceContainer, seen: Point): Record<string, number[][]> {
  const view = { minX: seen.x - 100, minY: seen.y - 100, maxX: seen.x + 100, maxY: seen.y + 100 }
  // 200 units on 10,000 pixels make a pixel 0.02 units wide, so details that show at that size are
  // built. Without a deadline none are put off.
  container.setGeometryEffectWhenTransform(view, 10_000, 10_000)
  const corners: Record<string, number[][]> = {}
  for (const [kind, { all }] of container.trees)
    for (const mesh of all)
      for (let i = 0; i < mesh.indexCount; i++) {
        // Index 0 belongs to no piece; counting it would upset the pairing of corners by position.
        if (!mesh.indices[i]) continue
        const at = mesh.indices[i] * mesh.stride
        const { x, y, unit } = mesh.frame
        // Meshes hold places relative to their frame, and two containers may have different
        // frames, so only drawing units can be compared.
        const place = [x + mesh.along('x', i) * unit, y + mesh.along('y', i) * unit]
        const list = (corners[kind] ??= [])
        // The place stands in for the first three numbers of the vertex; the rest must be equal as
        // they are.
        list.push([...place, ...mesh.vertices.subarray(at + 3, at + mesh.stride)])
      }
  return corners
}

test.for([
  ['line', { x1: 1, y1: 2, x2: 11, y2: 7 }],
  ['arc', { ...half, radius: 10 }],
  ['circle', { cx: 3, cy: 4, radius: 5 }],
  ['ellipse', { cx: 3, cy: 4, rx: 5, ry: 2, angle: 0.3 }],
  ['ellipseArc', { ...half, rx: 10, ry: 4, angle: 0 }],
  [
    'polylinePlus',
    { dataArray: [{ ...half, ...widths, type: 'arc', startPoint: half.start, endPoint: half.end, radius: 10 }] },
  ],
  ['rect', { x: 1, y: 8, width: 6, height: 3, angle: 0.2 }],
  ['polygon', { points: wave }],
  ['spline', { type: 'fitPoint', fitPoints: wave, degree: 3, knotParameterization: 'Chord' }],
  ['point', { x: 3, y: 4 }],
  ['annotation', { ...text, format: 'A1' }],
  ['multiText', { ...text, delta: JSON.stringify([{ insert: 'A1' }]) }],
  ['hatch', { ...hatch, patternName: 'SOLID' }],
  ['hatch', { ...hatch, patternName: 'ANGLE' }],
  ['blockReference', { position: p(3, 4), sx: 2, sy: 1, rotate: 30 }],
] as const)('%s: moved, or drawn where it is now, is the same', ([type, attrs]) => {
  const entity = drawing.createNormalEntity(type, attrs)
  if (entity instanceof DbBlockReference) {
    // The reference is given two entities to show, so nested geometry is moved as well.
    const block = drawing.createTempExtract<DbExtract>({ name: 'block' })
    block.setEntities([
      drawing.createTempEntity('circle', { cx: 3, cy: 4, radius: 5 }),
      drawing.createTempEntity('annotation', { ...text, format: 'A1' }),
    ])
    entity.setExtract(block)
  }
  const options = { precisionLevel: PrecisionLevel.high, scale: 10, width: 100, height: 100 }
  // Far more than the 200 units of the view: what was seen before the move and what is seen after
  // it have nothing in common.
  const offset = p(1024, -512)
  const [moved, anew] = [emptyContainer(renderer).container, emptyContainer(renderer).container]
  // Draws the entity as it is at the time of the call, so the first container has to be filled
  // before the entity is translated.
  const show = (container: PieceContainer) => {
    const geometry = entity.draw(renderer, options)
    container.addGeometryToCache(geometry)
    container.pushCacheToContainer()
    return geometry.id
  }
  const id = show(moved)
  // Called only for its effect: details are built before the move, which then has to carry them
  // along.
  cornersIn(moved, p(0, 0))
  expect(moved.moveGeometries([id], offset)).toEqual([])
  entity.translate?.(offset)
  show(anew)
  const [was, is] = [cornersIn(moved, offset), cornersIn(anew, offset)]
  // Without any kind the loop below would compare nothing and pass.
  expect(Object.keys(is)).not.toEqual([])
  expect(Object.keys(was).sort()).toEqual(Object.keys(is).sort())
  for (const kind in is) {
    expect(was[kind]).toHaveLength(is[kind].length)
    // Corners are paired by their order, after the lengths were found equal. A number missing on
    // the moved side gives NaN, which fails the comparison too.
    const off = is[kind].flatMap((corner, i) => corner.map((value, k) => Math.abs(value - was[kind][i][k])))
    expect(Math.max(...off)).toBeLessThan(1e-6)
  }
})
