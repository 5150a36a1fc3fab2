/*
 * Recolours, fades, hides and shows the pieces of a geometry. A call on a geometry goes down to
 * its parts until one is held here, then works on each piece of it through `forPieces`. The shared
 * table keeps a piece's own colour apart from the one it shows, so a passing highlight can be
 * undone from the own colour. New backgrounds and lasting opacity write the own colour as well.
 */
import { FIXED } from './lookBooks.ts'
import type { GeometryKey } from '../canvas.ts'
import { alphaOf, unpackColor } from '../color.ts'
import { GpuGeometry } from '../geometry/gpuGeometry.ts'
import { PieceSet } from './pieceSet.ts'

/** A colour with what is given of it changed. */
const changed = (old: number, rgb: number | undefined, alpha: number | undefined): number =>
  (((rgb ?? old) & 0xffffff) | ((alpha ?? old >>> 24) << 24)) >>> 0

/** How geometries look: for the moment, for good, and on another background. */
export abstract class LookSet extends PieceSet {
  /** Answers whether the geometry is here. */
  protected abstract forPieces(geometry: GeometryKey, change: (piece: number) => void): boolean

  /** The parts of a group may be here although the group isn't. `change` answers whether what it is given is. */
  protected forParts(geometry: GeometryKey, change: (part: GeometryKey) => boolean): void {
    // `change` runs first and its answer steers the descent: once a group is found, its parts
    // aren't visited.
    if (change(geometry) || !(geometry instanceof GpuGeometry)) return
    for (const part of geometry.geometries) this.forParts(part, change)
  }

  private isFixed(piece: number): boolean {
    // `FIXED` is 2147483648, the top bit as a positive number, so comparing finds the flag
    // whatever number stands below it.
    return this.store.table.source[piece] >= FIXED
  }

  private rgbOf(color: string | undefined): number | undefined {
    return color === undefined ? undefined : this.store.colors.bytes(color)
  }

  setGeometryColor(geometry: GeometryKey, color: string, opacity?: number): void {
    this.forParts(geometry, (part) => this.setGeometrySelfColor(part, color, opacity))
  }

  setGeometrySelfColor(geometry: GeometryKey, color: string, opacity?: number): boolean {
    return this.setColorFromColorRange(geometry, color, opacity)
  }

  setMeshContainerColor(target: GeometryKey, color: string | undefined, opacity: number): void {
    this.setColorFromColorRange(target, color, opacity)
  }

  /** What isn't given is that which each piece has of its own. */
  private setColorFromColorRange(geometry: GeometryKey, color?: string, opacity?: number): boolean {
    const { table } = this.store
    const rgb = this.rgbOf(color)
    const alpha = opacity === undefined ? undefined : alphaOf(opacity)
    return this.forPieces(geometry, (piece) => {
      // Starts from the own colour, so highlights don't pile up, and with neither colour nor
      // opacity given this restores it. Own 0x80112233 with rgb 0xff0000 and no opacity shows
      // 0x80ff0000.
      if (!this.isFixed(piece)) this.setBufferColor(piece, changed(table.own[piece], rgb, alpha))
    })
  }

  setGeometryOpacity(geometry: GeometryKey, opacity: number, own = false): void {
    this.forParts(geometry, (part) => this.setMeshUniformColor(part, undefined, opacity, own))
  }

  setMeshUniformColor(geometry: GeometryKey, color: string | undefined, opacity: number, own = false): boolean {
    const { table } = this.store
    const rgb = this.rgbOf(color)
    const alpha = alphaOf(opacity)
    return this.forPieces(geometry, (piece) => {
      if (this.isFixed(piece)) return
      // Without this the next reset would bring the old transparency back.
      if (own) table.own[piece] = changed(table.own[piece], undefined, alpha)
      // Starts from the colour on show, so fading keeps a highlight's rgb.
      this.setBufferColor(piece, changed(table.getColor(piece), rgb, alpha))
    })
  }

  getHatchContainerColor(target: GeometryKey): { color: string; opacity: number } | undefined {
    let own: number | undefined
    this.forPieces(target, (piece) => {
      // The first hatch piece decides, and its own colour is read, so a highlight isn't reported.
      if (own === undefined && this.isHatch(piece)) own = this.store.table.own[piece]
    })
    return own === undefined ? undefined : unpackColor(own)
  }

  initGeometry(geometry: GeometryKey): void {
    this.forParts(geometry, (part) => this.initMeshContainerColor(part))
  }

  initMeshContainerColor(target: GeometryKey): boolean {
    return this.setColorFromColorRange(target)
  }

  adaptiveBackgroundColor(geometry: GeometryKey, background: string): void {
    this.forParts(geometry, (part) => this.setDisplayObjColorRange(part, background))
  }

  /** What isn't coloured for the moment shows its colour on this background. */
  setDisplayObjColorRange(target: GeometryKey, background: string): boolean {
    const { table, colors } = this.store
    const shown = colors.shownOn(background)
    return this.forPieces(target, (piece) => {
      // `ofNumber` drops the flag: a fixed piece in the background's colour follows too, while
      // exact colours give undefined and stay.
      const color = colors.ofNumber(table.source[piece], shown)
      if (color === undefined) return
      const own = table.own[piece]
      table.own[piece] = changed(own, color, undefined)
      // `own` is still the value from before the change. A piece showing anything else is
      // highlighted or faded and keeps that; the next reset shows its new colour.
      if (table.getColor(piece) === own) this.setBufferColor(piece, table.own[piece])
    })
  }

  /** Leaves colour and transparency alone. */
  setGeometryVisible(geometry: GeometryKey, visible: boolean): void {
    const { table } = this.store
    const change = (piece: number) => {
      if (table.isHidden(piece) === !visible) return
      table.setHidden(piece, !visible)
      this.erase(piece)
      this.note()
    }
    this.forParts(geometry, (part) => this.forPieces(part, change))
  }
}
