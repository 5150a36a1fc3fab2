import { Quaternion, type Vector3 } from 'three'
import { footOnLine } from '../../brep/space/lines.ts'
import { between } from '../../brep/space/vectors.ts'
import { formatAx2, negated, ORIGIN, type ViewAx2 } from '../shared/ax2.ts'
import { viewAxis, type ViewAxis } from './base.ts'
import type { InsertTab } from './insertTab.ts'

export function getViewsByRotation(type: string, { xAxis: x, yAxis: y, zAxis: z }: ViewAxis) {
  // About the part's own axes, so that the view doesn't depend on how it lies in the model.
  const about = new Quaternion().setFromAxisAngle(x, type === 'TTongue' ? Math.PI / 4 : -Math.PI / 4)
  const turn = about.multiply(new Quaternion().setFromAxisAngle(y, -Math.PI / 4))
  const turned = (axis: Vector3) => axis.clone().applyQuaternion(turn)
  return {
    top_xAixs: x,
    top_yAxis: z,
    top_zAxis: y,
    right_xAxis: negated(z),
    right_yAxis: y,
    right_zAxis: x,
    isometric_xAxis: turned(x),
    isometric_yAxis: turned(y),
    isometric_zAxis: turned(z),
  }
}

export function getAx2Map(
  type: string,
  verticalInsetAxis: ViewAxis,
  frontAxis?: ViewAxis,
  baseAxis?: ViewAxis,
): Record<string, ViewAx2> {
  if (!frontAxis) return {}
  const views = getViewsByRotation(type, frontAxis)
  const along = ({ zAxis, xAxis }: ViewAxis) => formatAx2(ORIGIN, zAxis, xAxis)
  return {
    front: along(frontAxis),
    top: formatAx2(ORIGIN, views.top_zAxis, views.top_xAixs),
    right: formatAx2(ORIGIN, views.right_zAxis, views.right_xAxis),
    isometric: formatAx2(ORIGIN, views.isometric_zAxis, views.isometric_xAxis),
    verticalInset: along(verticalInsetAxis),
    ...(baseAxis && { baseView: along(baseAxis) }),
  }
}

/** Looks through the hole of the tab, with its front at the top. */
export function getVerticalInsetView({ holeCenter, insertBottomLine }: InsertTab, normal: Vector3): ViewAxis {
  const { start, end } = insertBottomLine[0].startEnd()!
  const z = normal.clone().normalize()
  // The bottom line lies in the face, the centre of the hole inside the sheet.
  const y = between(footOnLine(holeCenter, start, end), holeCenter)
    .projectOnPlane(z)
    .normalize()
  return viewAxis({ x: y.clone().cross(z), y, z })
}

/** Looks along the bends, with the base lying below. */
export const getBentTongueFrontViewAxis = (base: ViewAxis): ViewAxis => ({
  xAxis: base.yAxis,
  yAxis: base.zAxis,
  zAxis: base.xAxis,
})
