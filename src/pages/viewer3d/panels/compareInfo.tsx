/*
 * Shows how alike two models are in a table of attributes, basic values and holes, the last as
 * buttons that highlight a hole in the view. The table is fetched from the jig once loading is
 * over and then held in state, while highlighting goes back to the jig as an operation.
 */
import { useEffect, useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { InfoRow } from '#viewer3d/tools/information/compareInfo.ts'
import type { CompareTables } from '#viewer3d/tools/information/compareInfoJig.ts'
import { useJigAttr, useObservable, useViewer } from '../context.ts'
import './information.css'

export default function CompareInfoPanel() {
  const text = useText()
  const view = useViewer()
  const isLoading = useObservable(view.viewerStore.loadingState)
  const [, update] = useJigAttr(JIGID.COMPAREINFO)
  const [tables, setTables] = useState<CompareTables>()
  const [lit, setLit] = useState<string>()
  // Runs again whenever the loading state changes, so the table is fetched anew after a further
  // load. A failure is reported to the view and leaves the earlier table, or none, in place.
  useEffect(() => {
    if (isLoading) return
    const { getTableInfo } = view.JigDlgManager.getJigAttr(JIGID.COMPAREINFO)
    ;(getTableInfo as () => Promise<CompareTables>)().then(setTables, (error) => view.report(error))
  }, [view, isLoading])
  // Nothing is drawn before the first table has arrived.
  if (!tables) return null
  const { lFileName, rFileName, attrTableInfo, basicTableInfo, featureTableInfo } = tables
  const light = (row: InfoRow) => {
    // A second click on the lit row turns it off: newItem is then undefined, which goes to the jig
    // as well, so button and view change together.
    const newItem = row.title === lit ? undefined : row
    setLit(newItem?.title)
    update({ operationId: 'highlightFeatures', newItem })
  }
  // Titles serve as keys and must differ within a group. A similarity of 0.98 sets data-differs;
  // at 1 the undefined makes React leave the attribute out.
  const rowsOf = (rows: readonly InfoRow[], nameOf: (row: InfoRow) => React.ReactNode) =>
    rows.map((row) => (
      <tr key={row.title} data-differs={row.similarity < 1 || undefined}>
        <td>{nameOf(row)}</td>
        <td>{row.fileFis}</td>
        <td>{row.fileSnd}</td>
        <td>{row.similarity}</td>
      </tr>
    ))
  return (
    <div className="info-scroll">
      <table className="info-table">
        <thead>
          <tr>
            <th />
            <th>{lFileName}</th>
            <th>{rFileName}</th>
            <th>{text('compareInfo.similarity')}</th>
          </tr>
        </thead>
        <tbody>
          {rowsOf(attrTableInfo, ({ title }) => text(`compareInfo.${title}`))}
          {rowsOf(basicTableInfo, ({ title }) => text(title))}
          {featureTableInfo.length > 0 && (
            <tr>
              <th colSpan={4}>{text('compareInfo.holes')}</th>
            </tr>
          )}
          {rowsOf(featureTableInfo, (row) => (
            <button type="button" aria-pressed={row.title === lit} onClick={() => light(row)}>
              {row.title}
            </button>
          ))}
        </tbody>
      </table>
    </div>
  )
}
