/*
 * Turns drawing calls into SVG elements, collected as strings until the end joins them with a
 * header. Elements used by reference, such as gradients, images and clip paths, gather in one list
 * and visible ones in another, whose order is the stacking order. Strokes wait in a buffer so that
 * neighbours of one style share a path; whatever else adds a visible element must go through the
 * write method, which empties that buffer first.
 */
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { type Ink, type Picture, round, type Shading, type Stroke, type Surface } from '../pdf/surface.ts'

/**
 * Runs without points are dropped, so an empty result tells the callers that there is nothing to
 * draw.
 */
const path = (runs: readonly Point[][], isClosed: boolean): string =>
  runs
    .filter(({ length }) => length)
    .map((run) => `M${run.map(({ x, y }) => `${round(x)} ${round(y)}`).join('L')}${isClosed ? 'Z' : ''}`)
    .join('')

/**
 * A line out and back, A B A, has equal ends too but only three points, and stays open.
 */
function isRing(run: readonly Point[]): boolean {
  const [first] = run
  const last = run[run.length - 1]
  return run.length > 3 && first.x === last.x && first.y === last.y
}

const matrix = ({ a, b, c, d, tx, ty }: MatrixRecord): string =>
  `matrix(${[a, b, c, d, tx, ty].map(precise).join(' ')})`
/** Factors need more digits than places on the paper. */
const precise = (n: number) => Number(n.toPrecision(9))

/**
 * Left out at full cover, since SVG elements are opaque by default.
 */
const opacity = (name: string, cover: number) => (cover < 1 ? ` ${name}="${round(cover)}"` : '')

/**
 * Only the first byte counts: 0xff begins a JPEG, and everything else is declared a PNG.
 */
function typeOf([first]: Uint8Array): string {
  return first === 0xff ? 'image/jpeg' : 'image/png'
}

/**
 * 24576 bytes, 3 times 8192. Each chunk is spread into the arguments of one call, and engines
 * limit how many those may be.
 */
const CHUNK = 0x6000

function base64(bytes: Uint8Array): string {
  let text = ''
  // A multiple of three bytes each, so that the pieces can be joined.
  for (let at = 0; at < bytes.length; at += CHUNK) text += btoa(String.fromCharCode(...bytes.subarray(at, at + CHUNK)))
  return text
}

/** A page as a text that browsers and drawing programs show, in millimetres. */
export class SvgSurface implements Surface {
  private parts: string[] = []
  private readonly definitions: string[] = []
  private readonly images = new Map<Picture, string>()
  /** Lines that are still to be written: more of the same style join them. */
  private lines: { style: string; paths: string[] } = { style: '', paths: [] }

  /**
   * Ids stay unique because definitions are only ever added. The callback must not define anything
   * itself, or both would get the same id.
   */
  private define(element: (id: string) => string): string {
    const id = `d${this.definitions.length}`
    this.definitions.push(element(id))
    return id
  }

  stroke(runs: readonly Point[][], { color, cover, width, dashes, phase = 0, cap, join }: Stroke): void {
    const end = cap ?? (dashes ? 'butt' : 'round')
    const style = [
      ` stroke="${color}" stroke-width="${round(width)}"`,
      opacity('stroke-opacity', cover),
      dashes ? ` stroke-dasharray="${dashes.map(round).join(' ')}"` : '',
      dashes && phase ? ` stroke-dashoffset="${round(phase)}"` : '',
      end === 'round' ? '' : ` stroke-linecap="${end}"`,
      join && join !== 'round' ? ` stroke-linejoin="${join}"` : '',
    ].join('')
    // A closed run loses its repeated last point and gets a Z instead, so that its ends meet in a
    // join rather than two caps: 0 0, 4 0, 4 4, 0 0 becomes M0 0L4 0L4 4Z.
    const lines = runs.map((run) => (isRing(run) ? path([run.slice(0, -1)], true) : path([run], false))).join('')
    if (!lines) return
    // Where lines of glass cross it would show whether they are one path.
    if (cover < 1 || this.lines.style !== style) this.write()
    this.lines.style = style
    this.lines.paths.push(lines)
  }

  /** Writes the lines that wait, then this. */
  private write(...parts: string[]): void {
    const { style, paths } = this.lines
    if (paths.length) this.parts.push(`<path${style} d="${paths.join('')}"/>`)
    this.lines = { style: '', paths: [] }
    this.parts.push(...parts)
  }

  fill(rings: readonly Point[][], fill: Ink | Shading, joined = false): void {
    const outline = path(rings, true)
    if (!outline) return
    const color = 'frame' in fill ? `url(#${this.shading(fill)})` : fill.color
    // With evenodd a ring within a ring is a hole. Without it SVG's nonzero rule holds, and
    // overlapping rings of the same direction fill as one area.
    const rule = joined ? '' : ' fill-rule="evenodd"'
    this.write(`<path stroke="none" fill="${color}"${opacity('fill-opacity', fill.cover)}${rule} d="${outline}"/>`)
  }

  private shading({ kind, stops, frame }: Shading): string {
    const shape = kind === 'linear' ? 'x1="0" y1="0" x2="1" y2="0"' : 'cx="0" cy="0" r="1"'
    const colors = stops.map(({ at, color }) => `<stop offset="${round(at)}" stop-color="${color}"/>`).join('')
    return this.define(
      (id) =>
        `<${kind}Gradient id="${id}" gradientUnits="userSpaceOnUse" ${shape} gradientTransform="${matrix(frame)}">${colors}</${kind}Gradient>`,
    )
  }

  picture(picture: Picture, frame: MatrixRecord, cover: number): void {
    const { bytes } = picture
    // Found by the object, not by its bytes: an equal picture in another object is written again.
    const id =
      this.images.get(picture) ??
      this.define(
        (id) =>
          `<image id="${id}" width="1" height="1" preserveAspectRatio="none" href="data:${typeOf(bytes)};base64,${base64(bytes)}"/>`,
      )
    this.images.set(picture, id)
    // Image rows run downwards from y 0, so the unit square is flipped before the frame applies.
    // With a 20, d 10, tx 5, ty 5 the image's y 0 lands at 15 and its y 1 at 5.
    const upright = new Matrix(1, 0, 0, -1, 0, 1).prepend(frame)
    this.write(`<use href="#${id}" transform="${matrix(upright)}"${opacity('opacity', cover)}/>`)
  }

  clip(rings: readonly Point[][], draw: () => void): void {
    // Lines that wait were drawn before the clip and must land outside its group.
    this.write()
    const outer = this.parts
    this.parts = []
    draw()
    // Takes the last lines drawn within into the group, before the outer list returns.
    this.write()
    const inner = this.parts
    this.parts = outer
    if (!inner.length) return
    const edge = this.define(
      (id) => `<clipPath id="${id}"><path clip-rule="evenodd" d="${path(rings, true)}"/></clipPath>`,
    )
    outer.push(`<g clip-path="url(#${edge})">`)
    // One by one, since spreading a very long list into one call can exceed the engine's argument
    // limit.
    for (const part of inner) outer.push(part)
    outer.push('</g>')
  }

  /** The whole file in pieces, which together may be too long for one text. */
  end({ width, height }: { width: number; height: number }): string[] {
    this.write()
    const [w, h] = [round(width), round(height)]
    return [
      `<svg xmlns="http://www.w3.org/2000/svg" width="${w}mm" height="${h}mm" viewBox="0 0 ${w} ${h}">`,
      '<defs>',
      ...this.definitions,
      '</defs><g fill="none" stroke-linecap="round" stroke-linejoin="round">',
      ...this.parts,
      '</g></svg>\n',
    ]
  }
}
