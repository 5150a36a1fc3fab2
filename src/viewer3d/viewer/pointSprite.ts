import { DataTexture, Sprite, SpriteMaterial, type Vector3 } from 'three'
import { highLightColor } from '../model/colors.ts'
import { POINT_TYPE } from '../model/kinds.ts'
import type { ModelTags } from '../model/meshData.ts'
import type { BasicSceneView } from './basicSceneView.ts'
import { keepScreenSize } from './camera/fitBox.ts'

export type PointSprite = Sprite & ModelTags

/** Pixels on the screen. */
const SIZE = 20
const TEXELS = 64

export type PointKind = keyof typeof highLightColor

/** A white disc with a dark rim, which the colour of the sprite then tints. Soft at the border. */
export function paintDisc(): DataTexture {
  const data = new Uint8Array(TEXELS * TEXELS * 4)
  const middle = (TEXELS - 1) / 2
  const share = (distance: number, radius: number) => Math.max(0, Math.min(1, radius - distance + 0.5))
  for (let i = 0; i < TEXELS * TEXELS; i++) {
    const distance = Math.hypot((i % TEXELS) - middle, Math.floor(i / TEXELS) - middle)
    const light = 255 * share(distance, TEXELS * 0.2)
    data.set([light, light, light, 255 * share(distance, TEXELS * 0.3)], 4 * i)
  }
  const texture = new DataTexture(data, TEXELS, TEXELS)
  texture.needsUpdate = true
  return texture
}

/** One for all points of a view. */
const discs = new WeakMap<BasicSceneView, DataTexture>()
function discOf(view: BasicSceneView): DataTexture {
  const disc = discs.get(view) ?? paintDisc()
  discs.set(view, disc)
  return disc
}

/** A point that lies over the picture and keeps its size. Who made it takes it away with `removeFromScene`. */
export function createSpritePoint(
  view: BasicSceneView,
  position: Vector3,
  kind: PointKind = 'hover',
  visible = true,
): PointSprite {
  const material = new SpriteMaterial({ map: discOf(view), color: highLightColor[kind], depthTest: false })
  const sprite: PointSprite = Object.assign(new Sprite(material), { specificType: POINT_TYPE.POINT, visible })
  sprite.position.copy(position)
  sprite.renderOrder = 3
  sprite.onBeforeRender = (_renderer, _scene, camera) => {
    keepScreenSize(sprite, (camera as BasicSceneView['camera']).zoom, SIZE)
    sprite.updateMatrixWorld()
  }
  keepScreenSize(sprite, view.camera.zoom, SIZE)
  view.addMark(sprite)
  return sprite
}
