import { MEASUREFUNCID } from '../../model/ids.ts'
import type { MeasureResult } from '../../model/measureResult.ts'
import type { FileView } from '../../viewer/fileView.ts'
import { drawDistance } from './drawnResults.ts'
import type { MeasureDialog } from './measureStore.ts'
import { type Axis, getPointOnProjectionAxis } from './projections.ts'
import { seenAreas } from './measurements.ts'

/** Red, green and blue, as everywhere. */
const axes: [Axis, string][] = [
  ['X', '#FF0000'],
  ['Y', '#008000'],
  ['Z', '#002BFF'],
]

/** Whether a result has shares along the axes: a distance, or the area of a face. */
export const hasShares = ({ resultP, funcId }: Pick<MeasureDialog, 'resultP' | 'funcId'>): boolean =>
  resultP.length === 2 || funcId === MEASUREFUNCID.AREA

/** What a distance covers along each axis, or how large an area looks from there. */
export function shareResults(view: FileView, dialog: MeasureDialog): (MeasureResult & { color: string })[] {
  if (!hasShares(dialog)) return []
  const { resultP, selectModelList, dialogPosition3D: pos, coordinateSystem } = dialog
  const [p1, p2] = resultP
  const areas = p1 ? [] : seenAreas(view, { object: selectModelList[0], point: pos }, coordinateSystem)
  return axes.map(([axis, color], i) => {
    const name = p1 ? `dialog['distance${axis}']` : `dialog.area${axis}`
    const result = { color, title: name, model: [], resultP: [], funcId: MEASUREFUNCID.PROAREA }
    if (!p1) return { ...result, data: [{ name, value: areas[i], unit: 'mm²' }], pos, helpers: [] }
    const end = getPointOnProjectionAxis(p1, p2, axis, coordinateSystem?.obj?.quaternion)
    const distance = end.distanceTo(p1)
    return {
      ...result,
      funcId: MEASUREFUNCID.PRODISTANCE,
      data: [{ name, value: distance, unit: 'mm' }],
      ...drawDistance({ p1, p2: end, distance }, color),
      resultP: [p1, end],
    }
  })
}
