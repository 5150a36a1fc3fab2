/*
 * Lists an object's materials, giving an empty list without any.
 */
import type { Material, Object3D } from 'three'

export const materialsOf = (object: Object3D | undefined): Material[] =>
  object && 'material' in object && object.material ? [object.material as Material | Material[]].flat() : []
