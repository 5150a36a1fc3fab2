import { DEFAULT_COLOR, invertColor } from '#common/colors/color.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { LineRecord, Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'

/** What the pointer over a canvas looks like. Lines are in pixels about the hot spot, y up; pictures are SVG texts. */

/** Kinds of the drawn pointer. */
export const CursorTypeEnum = {
  RECT_CROSS5: 'rectCross5',
  RECT_CROSS10: 'rectCross10',
  RECT_CROSS15: 'rectCross15',
  RECT_CROSS0: 'rectCross0',
  CROSS: 'cross',
  RECT: 'rect',
  RECT10: 'rect10',
  RECT15: 'rect15',
  RECT_DISABLE: 'rectDisable',
  RECT_TRIM: 'rectTrim',
  REMOVE: 'remove',
  ZOOM_WINDOW: 'zoomWindow',
  MOVE_WINDOW: 'moveWindow',
  COORDINATE: 'coordinate',
  REAL_TIME_ZOOM_IN: 'realTimeZoomIn',
  REAL_TIME_ZOOM_OUT: 'realTimeZoomOut',
  REAL_TIME_ZOOM_NORMAL: 'realTimeZoomNormal',
  CROSS_HAIR: 'crosshair',
} as const
/** "comment" is the pin that is set down with a remark. */
export type CursorType = (typeof CursorTypeEnum)[keyof typeof CursorTypeEnum] | 'comment'

export interface CursorLine extends LineRecord {
  typeName: 'line'
}

const line = (x1: number, y1: number, x2: number, y2: number): CursorLine => ({ typeName: 'line', x1, y1, x2, y2 })

function turned({ x1, y1, x2, y2 }: CursorLine, rotation: number): CursorLine {
  const [a, b] = [
    { x: x1, y: y1 },
    { x: x2, y: y2 },
  ].map((p) => rotateVector(p, rotation))
  return line(a.x, a.y, b.x, b.y)
}

/** The axes in use: their arms are longer where x and y grow. None for a pointer that doesn't follow them. */
export function createCursorByCross(cursorSize: number, rotation = 0, notFollowUcs = false): CursorLine[] {
  if (notFollowUcs) return []
  const [behind, ahead] = [-cursorSize / 2, (3 * cursorSize) / 2]
  return [line(behind, 0, ahead, 0), line(0, behind, 0, ahead)].map((arm) => turned(arm, rotation))
}

const createCursorForCoordinate = (cursorSize: number, selectorSize: number, rotation = 0): CursorLine[] => [
  ...createCursorByCross(cursorSize, rotation),
  ...box(selectorSize / 4).map((side) => turned(side, rotation)),
]

/** Lines of the kinds that show the axes in use; none for the others. */
export function createCursorLinesByType(
  cursorSize: number,
  selectorSize: number,
  kind: CursorType,
  rotation?: number,
  notFollowUcs?: boolean,
): CursorLine[] {
  if (kind === 'coordinate') return createCursorForCoordinate(cursorSize, selectorSize, rotation)
  return kind === 'cross' ? createCursorByCross(cursorSize, rotation, notFollowUcs) : []
}

const box = (half: number): CursorLine[] => [
  line(-half, -half, half, -half),
  line(half, -half, half, half),
  line(half, half, -half, half),
  line(-half, half, -half, -half),
]

/** Four arms that leave the middle free. */
const hair = (arm: number, gap: number): CursorLine[] =>
  arm > gap ? [line(-arm, 0, -gap, 0), line(gap, 0, arm, 0), line(0, -arm, 0, -gap), line(0, gap, 0, arm)] : []

/** Half the side of the pick box, as a share of the side that the user has set. */
const boxShares: Partial<Record<CursorType, number>> = {
  rectCross5: 0.25,
  rectCross10: 0.5,
  rectCross15: 0.75,
  rect: 0.5,
  rect10: 0.5,
  rect15: 0.75,
  rectDisable: 0.5,
  rectTrim: 0.5,
}

function createCursorLines({ kind, cursorSize, selectorSize, notFollowUcs }: CursorLook): CursorLine[] {
  const axes = createCursorLinesByType(cursorSize, selectorSize, kind, 0, notFollowUcs)
  if (axes.length) return axes
  const half = (boxShares[kind] ?? 0) * selectorSize
  const lines = half ? box(half) : []
  if (kind === 'cross' || kind === 'crosshair' || kind.startsWith('rectCross')) lines.push(...hair(cursorSize, half))
  if (kind === 'rectDisable') lines.push(line(-half, -half, half, half))
  if (kind === 'rectTrim') {
    const [near, far] = [half + 4, half + 12]
    lines.push(line(near, near, far, far), line(near, far, far, near))
  }
  if (kind === 'moveWindow') {
    const arrow = [line(0, 0, 10, 0), line(10, 0, 7, 3), line(10, 0, 7, -3)]
    for (const turns of [0, 1, 2, 3]) lines.push(...arrow.map((part) => turned(part, (turns * Math.PI) / 2)))
  }
  return lines
}

// ----- pictures -----

const SVG = 'xmlns="http://www.w3.org/2000/svg"'

/** Each path is filled by itself; where it runs around a part twice, that part stays free. */
const filled = (color: string, ...paths: string[]) =>
  paths.map((path) => `<path fill="${color}" fill-rule="evenodd" d="${path}"/>`).join('')

const circle = (x: number, y: number, radius: number) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0z`
const ring = (x: number, y: number, outer: number, inner: number) => circle(x, y, outer) + circle(x, y, inner)

/** A disc with a square corner at its lower left. */
const pin = (radius: number) => {
  const [near, far] = [18 - radius, 18 + radius]
  return `M18 ${near}A${radius} ${radius} 0 0 1 18 ${far}H${near}V18A${radius} ${radius} 0 0 1 18 ${near}z`
}

/** The pin of a comment; its corner names the place. */
export function getCommentSvg(color: string, contrastColor?: string, size = 25, scale = 1): string {
  const contrast = contrastColor ?? (color.startsWith('#') ? invertColor(color) : '#FFF')
  const content = filled(color, pin(18)) + filled(contrast, pin(18) + pin(17), circle(18, 18, 3))
  const side = size * scale
  return `<svg ${SVG} width="${side}" height="${side}" viewBox="0 0 36 36" fill="none">${content}</svg>`
}

const COORDINATE_SVG_SIZE = 64

/** The axes of a coordinate system; `rotation` in radians, clockwise as pictures count. */
export function getCoordinateSvg(
  color: string = DEFAULT_COLOR.geometryColor,
  rotation = 0,
  scaleY = 1,
  offset: Point = { x: 0, y: 0 },
): string {
  const s = COORDINATE_SVG_SIZE
  const place = `translate(${offset.x} ${offset.y}) rotate(${toDegree(rotation)}) scale(1 ${scaleY})`
  const axes = `<path stroke="${color}" stroke-width="2" d="M0 ${s / 4}V${(-5 * s) / 8}M${-s / 4} 0H${(5 * s) / 8}"/>`
  const content = `<g transform="${place}">${axes}${filled(color, circle(0, 0, s / 20))}</g>`
  return `<svg ${SVG} width="${s}" height="${s}" viewBox="${-s} ${-s} ${2 * s} ${2 * s}">${content}</svg>`
}

export function getZoomWindowSvg(color: string = DEFAULT_COLOR.geometryColor): string {
  const content = filled(
    color,
    ring(8, 8, 6.1, 4.8),
    'M11.9 12.8L14.6 15.5L15.5 14.6L12.8 11.9z',
    'M5.2 5.2h5.6v5.6h-5.6zM6.2 6.2h3.6v3.6h-3.6z',
  )
  return `<svg ${SVG} width="20" height="20" viewBox="0 0 16 16">${content}</svg>`
}

export function getRemoveSvg(color: string = DEFAULT_COLOR.geometryColor): string {
  const arrow = 'M3.05 2V16.2L6.9 12.6H12.9zM4.25 5.05V13.43L6.43 11.4H10.15z'
  return `<svg ${SVG} width="20" height="20" viewBox="0 0 20 20">${filled(color, arrow, 'M11 3.5h6v1h-6z')}</svg>`
}

const magnifier = (color: string, ...marks: string[]) => {
  const content = filled(color, ring(12, 12, 9, 7.5), 'M17.6 19.2L22.4 24L24 22.4L19.2 17.6z', ...marks)
  return `<svg ${SVG} viewBox="0 0 24 24">${content}</svg>`
}
const MINUS = 'M6.5 11h11v2h-11z'

export const getRealTimeZoomNormalSvg = (color: string = DEFAULT_COLOR.geometryColor): string => magnifier(color)
export const getRealTimeZoomInSvg = (color: string = DEFAULT_COLOR.geometryColor): string =>
  magnifier(color, MINUS, 'M11 6.5h2v11h-2z')
export const getRealTimeZoomOutSvg = (color: string = DEFAULT_COLOR.geometryColor): string => magnifier(color, MINUS)

// ----- the pointer itself -----

export interface CursorLook {
  kind: CursorType
  /** Of the axes in use, in radians, counter-clockwise. */
  angle: number
  /** Of the arms, in pixels. */
  cursorSize: number
  /** Side of the pick box. */
  selectorSize: number
  color: string
  /** Surrounds the pointer, so that it is seen on what has its own colour. */
  rim?: string
  /** Keeps a cross level whatever the axes are. */
  notFollowUcs?: boolean
}

interface CursorPicture {
  svg: string
  hotSpot: Point
}

function pictureOf({ kind, color, angle }: CursorLook): CursorPicture | undefined {
  // Magnifiers bring no size of their own.
  const sized = (svg: string) => ({
    svg: svg.replace('<svg ', '<svg width="24" height="24" '),
    hotSpot: { x: 12, y: 12 },
  })
  switch (kind) {
    case 'comment':
      return { svg: getCommentSvg(DEFAULT_COLOR.geometryColor, '#ffffff'), hotSpot: { x: 0, y: 25 } }
    case 'coordinate': {
      const middle = COORDINATE_SVG_SIZE / 2
      return { svg: getCoordinateSvg(color, -angle), hotSpot: { x: middle, y: middle } }
    }
    case 'zoomWindow':
      return { svg: getZoomWindowSvg(color), hotSpot: { x: 10, y: 10 } }
    case 'remove':
      return { svg: getRemoveSvg(color), hotSpot: { x: 3, y: 2 } }
    case 'realTimeZoomIn':
      return sized(getRealTimeZoomInSvg(color))
    case 'realTimeZoomOut':
      return sized(getRealTimeZoomOutSvg(color))
    case 'realTimeZoomNormal':
      return sized(getRealTimeZoomNormalSvg(color))
    default:
      return undefined
  }
}

/** SVG elements that draw the pointer about its hot spot. */
export function createCursor(look: CursorLook): string {
  const { color, rim } = look
  const picture = pictureOf(look)
  if (picture) {
    const shadows = rim && `filter="drop-shadow(1px 1px 0 ${rim}) drop-shadow(-1px -1px 0 ${rim})"`
    const { x, y } = picture.hotSpot
    return `<g transform="translate(${-x} ${-y})" ${shadows ?? ''}>${picture.svg}</g>`
  }
  const path = createCursorLines(look).map(({ x1, y1, x2, y2 }) => `M${x1} ${-y1}L${x2} ${-y2}`)
  const turn = look.notFollowUcs ? 0 : -toDegree(look.angle)
  // Half a pixel puts thin lines on whole pixels.
  const place = `translate(0.5 0.5) rotate(${turn})`
  const drawn = (stroke: string) =>
    `<path d="${path.join('')}" ${stroke} shape-rendering="crispEdges" transform="${place}"/>`
  return (rim ? drawn(`stroke="${rim}" stroke-width="3" stroke-linecap="square"`) : '') + drawn(`stroke="${color}"`)
}
