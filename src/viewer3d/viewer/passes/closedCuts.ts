/*
 * Paints a cover over the first clipping plane wherever it opens a body. The model is drawn twice
 * into the stencil buffer alone, backs counting up and fronts counting down, and the cover then
 * appears only where the count isn't zero. It draws over the picture already there, so it has to
 * run after the model.
 */
import {
  AlwaysStencilFunc,
  BackSide,
  DecrementWrapStencilOp,
  DoubleSide,
  FrontSide,
  IncrementWrapStencilOp,
  type Material,
  Mesh,
  MeshBasicMaterial,
  NotEqualStencilFunc,
  type Object3D,
  PlaneGeometry,
  Scene,
  type Side,
  type StencilOp,
  Vector3,
  type WebGLRenderer,
} from 'three'
import type { SceneView } from '../sceneView.ts'

/**
 * Closes what a plane has cut open. Whoever looks through the cut into a body sees one more of its backs than of its
 * fronts; there the plane is painted.
 */
export class ClosedCuts {
  isOn = false
  color = '#ffffff'
  private readonly scene = new Scene()
  private parts?: { back: Material; front: Material; cover: Mesh<PlaneGeometry, MeshBasicMaterial> }

  draw(renderer: WebGLRenderer, { scene, camera, group, box, clippingPlanes }: SceneView): void {
    const [plane] = clippingPlanes
    if (!this.isOn || !plane || !group || box.isEmpty()) return
    this.parts ??= createParts()
    const { back, front, cover } = this.parts
    const away: Object3D[] = scene.children.filter(
      (object) => object !== group && object.visible && !('isLight' in object),
    )
    group.traverse((object) => {
      if (object.visible && ('isLine' in object || 'isPoints' in object)) away.push(object)
    })
    for (const object of away) object.visible = false
    const { autoClear } = renderer
    // Otherwise each render call below would wipe the picture and the counts.
    renderer.autoClear = false
    // Clears the stencil only; colour and depth are kept.
    renderer.clear(false, false, true)
    for (const material of [back, front]) {
      material.clippingPlanes = clippingPlanes
      scene.overrideMaterial = material
      renderer.render(scene, camera)
    }
    scene.overrideMaterial = null
    for (const object of away) object.visible = true

    const center = box.getCenter(new Vector3())
    cover.position.copy(plane.projectPoint(center, new Vector3()))
    // The cover's geometry faces along z, so this turns it into the plane.
    cover.quaternion.setFromUnitVectors(new Vector3(0, 0, 1), plane.normal)
    // The diagonal plus a tenth reaches across the box at any angle: 30 by 40 by 120 gives 130, so
    // 143.
    cover.scale.setScalar(box.getSize(center).length() * 1.1)
    cover.material.color.set(this.color)
    // Other planes cut the cover as well.
    cover.material.clippingPlanes = clippingPlanes.slice(1)
    this.scene.add(cover)
    renderer.render(this.scene, camera)
    renderer.autoClear = autoClear
  }

  dispose(): void {
    for (const material of [this.parts?.back, this.parts?.front, this.parts?.cover.material]) material?.dispose()
    this.parts?.cover.geometry.dispose()
    this.parts = undefined
  }
}

/**
 * Without a depth test, hidden faces count too. An uncut body gives one back and one front, so 0;
 * looking in through the cut leaves one back, so 1. Wrapping lets counts beyond the buffer's range
 * still cancel out.
 */
const counter = (side: Side, operation: StencilOp): Material =>
  new MeshBasicMaterial({
    side,
    colorWrite: false,
    depthWrite: false,
    depthTest: false,
    stencilWrite: true,
    stencilFunc: AlwaysStencilFunc,
    stencilFail: operation,
    stencilZFail: operation,
    stencilZPass: operation,
  })

function createParts() {
  const material = new MeshBasicMaterial({
    side: DoubleSide,
    stencilWrite: true,
    stencilRef: 0,
    // Where faces of the cut are shown as well, these are seen.
    polygonOffset: true,
    polygonOffsetFactor: 2,
    polygonOffsetUnits: 2,
    stencilFunc: NotEqualStencilFunc,
  })
  const cover = new Mesh(new PlaneGeometry(1, 1), material)
  cover.frustumCulled = false
  return { back: counter(BackSide, IncrementWrapStencilOp), front: counter(FrontSide, DecrementWrapStencilOp), cover }
}
