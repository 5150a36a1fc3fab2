/*
 * Builds the three.js objects that axes are made of: lines, cones or balls for their ends, painted
 * texts and a sprite for the origin. Their materials share `overAll`, which turns the depth test
 * off so that nothing in front covers them. The colour given at the start stays readable in
 * `originColor`, even after a material has been recoloured. Texts go through `CUtil`, whose
 * `canvasWidth` sets both the size of the picture and the scale of the sprite.
 */
import {
  BufferGeometry,
  CanvasTexture,
  Color,
  type ColorRepresentation,
  ConeGeometry,
  Line,
  LineBasicMaterial,
  Mesh,
  MeshBasicMaterial,
  NearestFilter,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
  type Texture,
  TextureLoader,
  Vector3,
} from 'three'
import type { PickKind } from '../model/kinds.ts'
import { paintDisc } from './pointSprite.ts'

/** Axes with arrows or balls at their ends, and their names. They lie over the model. */

const overAll = { depthTest: false, transparent: true, opacity: 1 } as const
/**
 * Brings any form of colour to one: 0 becomes #000000, and red becomes #ff0000.
 */
const hexOf = (color: ColorRepresentation) => `#${new Color(color).getHexString()}`

export class CAxis extends Line<BufferGeometry, LineBasicMaterial> {
  readonly specificType: PickKind = 'line'
  readonly originColor: string

  /**
   * Without the cast, the type inferred from the default would be number, and colours given as
   * strings would be refused.
   */
  constructor({ start = new Vector3(), end = new Vector3(100, 0, 0), color = 0 as ColorRepresentation } = {}) {
    super(new BufferGeometry().setFromPoints([start, end]), new LineBasicMaterial({ color, ...overAll }))
    this.originColor = hexOf(color)
  }
}

export const CEndType = { ARROW: 'arrow', CIRCLE: 'circle' } as const
export type CEndType = (typeof CEndType)[keyof typeof CEndType]

export interface EndPointAttrs {
  type?: CEndType
  start?: Vector3
  /** Where an arrow points. */
  dir?: Vector3
  radius?: number
  /**
   * Length of the cone; a ball ignores it.
   */
  height?: number
  color?: ColorRepresentation
}

const Z = new Vector3(0, 0, 1)

/** An arrow head or a ball round `start`. */
export class CEndPoint extends Mesh<BufferGeometry, MeshBasicMaterial> {
  readonly originColor: string

  constructor(private readonly attrs: EndPointAttrs = {}) {
    const { type = CEndType.ARROW, start = new Vector3(), dir = Z, radius = 2, height = 8, color = 0 } = attrs
    const isArrow = type === CEndType.ARROW
    // A cone from three.js points along +Y. The quarter turn brings its tip to +Z, the direction
    // that the rotation below starts from.
    super(
      isArrow ? new ConeGeometry(radius, height, 20).rotateX(Math.PI / 2) : new SphereGeometry(radius, 20, 20),
      new MeshBasicMaterial({ color, ...overAll }),
    )
    this.originColor = hexOf(color)
    // The middle of the cone comes to `start`, so with a height of 8 the tip lies 4 beyond it.
    this.position.copy(start)
    // `setFromUnitVectors` needs unit length, and `normalize` changes its vector; the clone spares
    // the caller's `dir` and the shared `Z`.
    if (isArrow) this.quaternion.setFromUnitVectors(Z, dir.clone().normalize())
  }

  get getConeHeight(): number {
    return this.attrs.height ?? 0
  }
  get getRadius(): number {
    return this.attrs.radius ?? 0
  }
}

/** Pixels of the picture that a text is painted on. */
const FONT = 80
const MARGIN = 2 * FONT

export const CUtil = {
  /** Of a text, in pixels of the picture that `createCanvasText` paints. */
  letterHeight: FONT,

  createSpriteMateiral(image: string | Texture): SpriteMaterial {
    // A texture from an address is returned at once and gets its image later. One that is passed
    // in has its own filters changed.
    const map = typeof image === 'string' ? new TextureLoader().load(image) : image
    map.magFilter = map.minFilter = NearestFilter
    return new SpriteMaterial({ map, ...overAll })
  },

  // One letter gives 80 + 160 = 240 pixels, two give 320.
  canvasWidth: (text: string): number => text.length * FONT + MARGIN,

  createCanvasText(text: string, color: ColorRepresentation): { width: number; texture: Texture } {
    const width = CUtil.canvasWidth(text)
    // Square, so that a sprite scaled evenly doesn't distort the text. The size has to be set
    // before the context is prepared, because changing it resets font and colours.
    const canvas = Object.assign(document.createElement('canvas'), { width, height: width })
    const context = canvas.getContext('2d') as CanvasRenderingContext2D
    Object.assign(context, { textAlign: 'center', textBaseline: 'middle', fillStyle: hexOf(color) })
    context.font = `${FONT}px sans-serif`
    context.fillText(text, width / 2, width / 2)
    return { width, texture: new CanvasTexture(canvas) }
  },
}

/** A short text that always faces the viewer. It is painted when it is first seen. */
export class CName extends Sprite {
  readonly text: string
  readonly originColor: string

  constructor({ text = '', color = 0 as ColorRepresentation, pos = new Vector3() } = {}) {
    super(new SpriteMaterial(overAll))
    this.text = text
    this.originColor = hexOf(color)
    // One letter makes 240 / 5 = 48 units, in which the font size of 80 pixels takes up 16.
    this.scale.setScalar(CUtil.canvasWidth(text) / 5)
    this.position.copy(pos)
    this.onBeforeRender = () => {
      // three.js calls this whenever the sprite is drawn, so it replaces itself first and paints
      // just once.
      this.onBeforeRender = () => {}
      this.material.map = CUtil.createCanvasText(text, color).texture
      // A material that gains a map needs another shader program.
      this.material.needsUpdate = true
    }
  }
}

/**
 * Adds nothing, but `instanceof` can tell it from other texts.
 */
export class CAxisName extends CName {}

/** Where axes begin: a disc, or another image. */
export class CBasePoint extends Sprite {
  readonly originColor: string

  constructor({ img, color = '#FFFFFF' }: { img?: string | Texture; color?: ColorRepresentation } = {}) {
    super(CUtil.createSpriteMateiral(img ?? paintDisc()))
    this.originColor = hexOf(color)
    // The colour is multiplied with the image, so white leaves it as it is.
    this.material.color.set(color)
    // Drawn after objects of order 0, and thus over the axes that meet here.
    this.renderOrder = 1
    this.scale.setScalar(5)
  }
}
