/*
 * Lists a model's size, its numbers of parts and triangles and, where the jig can tell them,
 * volume, girth and holes. All values are read from the jig on each drawing; the panel sends
 * nothing back.
 */
import { shownName } from '#common/storedNames.ts'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { InfoAttr } from '#viewer3d/tools/information/infoJig.ts'
import { useJigAttr } from '../context.ts'
import './information.css'

export default function InfoPanel() {
  const text = useText()
  const [attr] = useJigAttr(JIGID.INFO, 'updateMeshDataMap', 'noticeMeasureData')
  const { getBox, getBasicInfo, partCount, uniqueCount, triangleCount } = attr as unknown as InfoAttr
  const { min, max } = getBox()
  // A box whose max lies below its min, as with 5 and 3, gives 0.00 instead of -2.00.
  const sizes = [max.x - min.x, max.y - min.y, max.z - min.z].map((size) => Math.max(0, size).toFixed(2))
  // Without getBasicInfo the defaults apply, and the empty list leaves out the hole rows.
  const { totalVolume = 0, outerGirth = 0, holesInfo = [] } = getBasicInfo?.() ?? {}
  const measures = {
    volume: `${totalVolume.toFixed(2)} ${shownName('mm³')}`,
    ocp: `${outerGirth.toFixed(2)} ${shownName('mm')}`,
  }
  // Rows appear in the order of these keys, and each key is the end of a text key. Spreading an
  // undefined getBasicInfo adds nothing, so volume and ocp are then left out rather than shown as
  // zero.
  const rows = {
    box: `${sizes.join(' × ')} ${shownName('mm')}`,
    ...(getBasicInfo && measures),
    totalNumberOfPart: partCount,
    totalNumberOfUniquePart: uniqueCount,
    totalNumberOfTriangles: triangleCount,
  }
  return (
    <dl className="info-rows">
      {Object.entries(rows).map(([name, value]) => (
        <div key={name}>
          <dt>{text(`basicInformation.table.${name}`)}</dt>
          <dd>{value}</dd>
        </div>
      ))}
      {holesInfo.length > 0 && <dt>{text('basicInformation.table.hole')}</dt>}
      {holesInfo.map(({ aperture, depth, number }) => (
        <div key={`${aperture} ${depth}`} className="info-son">
          <dt>
            ⌀ {aperture.toFixed(2)} × {depth.toFixed(2)} {shownName('mm')}
          </dt>
          <dd>{number}</dd>
        </div>
      ))}
    </dl>
  )
}
