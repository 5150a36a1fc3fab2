/*
 * Draws the results of the measure jig as small windows that can be dragged, widened, folded and
 * closed. Position, width, folding and visible shares all come from the jig's dialogs; nothing is
 * kept in React state here. Every action goes back as a message with the dialog's id, and the
 * window changes only once the jig hands out changed data.
 */
import { CloseOutlined, DownOutlined, RightOutlined } from '@ant-design/icons'
import { shownName } from '#common/storedNames.ts'
import { useText } from '#ui/kit/context.ts'
import { startDrag } from '#ui/kit/state/useDrag.ts'
import { JIGID } from '#viewer3d/model/ids.ts'
import type { MeasureMessages } from '#viewer3d/tools/measuring/measureJig.ts'
import type { MeasureDialog } from '#viewer3d/tools/measuring/measureStore.ts'
import { hasShares } from '#viewer3d/tools/measuring/shares.ts'
import { isCoordinate } from '#viewer3d/tools/measuring/values.ts'
import { useJigAttr } from '../context.ts'
import './measureWindows.css'

/**
 * Partial, since a call carries just the one message it is about, such as closeDlgId alone.
 */
type Send = (message: Partial<MeasureMessages>) => void

/** A small window for each result, tied to its place by a line. They stay when the measuring panel is closed. */
export default function MeasureWindows() {
  // Until the jig has any results there is no list, and the empty default draws nothing.
  const [{ windows = [] }, send] = useJigAttr<{ windows?: MeasureDialog[] }>(JIGID.MEASURE, 'updateMeasureResTableData')
  return windows.map((dialog) => <ResultWindow key={dialog.id} dialog={dialog} send={send} />)
}

function ResultWindow({ dialog, send }: { dialog: MeasureDialog; send: Send }) {
  const text = useText()
  const { id, title, detailData: rows, dialogPosition: place, isExpand, shares, color } = dialog
  // Undefined when there are no rows. That does no harm, because first.name is read only when
  // there is exactly one row.
  const [first] = rows
  const isSingle = rows.length === 1
  // One visible share is enough to count as shown, so with some on and some off the button's next
  // click hides them all. A dialog without shares counts as not shown.
  const areSharesShown = shares?.some(({ dialogVisible }) => dialogVisible) ?? false
  const name = text(isSingle ? first.name : title)
  return (
    <section
      className="measure-window"
      aria-label={name}
      style={{ left: place.x, top: place.y, minWidth: place.width, borderLeftColor: color }}
    >
      <header
        onPointerDown={(event) => {
          // The place is CSS text, so a value like "100px" is parsed to 100. It is read once, when
          // the drag starts, and the offsets are added to that start: offsets of 5 and then 12
          // give 105 and 112, not 117. The buttons in the nav stop this event, or pressing one
          // would begin a drag.
          const [x, y] = [place.x, place.y].map(Number.parseFloat)
          startDrag(event, (dx, dy) => send({ moveDlg: { id, to: { x: x + dx, y: y + dy } } }))
        }}
      >
        <span>{name}</span>
        {/* Folded up, only coordinates need all their values. */}
        {(isSingle || !isExpand) &&
          rows.map((row) => (row === first || isCoordinate(row)) && <Value key={row.name} row={row} />)}
        <nav onPointerDown={(event) => event.stopPropagation()}>
          {hasShares(dialog) && !color && (
            <button
              type="button"
              title={text('viewer3d.measure.shares')}
              aria-pressed={areSharesShown}
              onClick={() => send({ ChangeDlgPjLineVis: { id, visible: !areSharesShown } })}
            >
              xyz
            </button>
          )}
          {!isSingle && (
            <button
              type="button"
              title={text('viewer3d.measure.fold')}
              aria-expanded={isExpand}
              onClick={() => send({ expandDlgId: id, expand: !isExpand })}
            >
              {isExpand ? <DownOutlined aria-hidden /> : <RightOutlined aria-hidden />}
            </button>
          )}
          <button type="button" title={text('viewer3d.measure.close')} onClick={() => send({ closeDlgId: id })}>
            <CloseOutlined aria-hidden />
          </button>
        </nav>
      </header>
      {!isSingle && isExpand && (
        <dl>
          {rows.map((row) => (
            <div key={row.name}>
              <dt>{text(row.name)}</dt>
              <dd>
                <Value row={row} />
              </dd>
            </div>
          ))}
        </dl>
      )}
      <div
        className="measure-window-edge"
        onPointerDown={(event) => {
          // Taken at the start of the drag for the same reason as the position. It is applied as
          // minWidth, so wide content can keep the window broader than this number.
          const { width } = place
          startDrag(event, (dx) => send({ moveDlg: { id, to: { width: width + dx } } }))
        }}
      />
    </section>
  )
}

/**
 * A degree sign follows its number directly, as in 90°, while other units get a space and their
 * shown name, as in 12.5 mm. Without a unit the value stands alone.
 */
export const Value = ({ row: { value, unit } }: { row: MeasureDialog['detailData'][number] }) => (
  <output>
    {value}
    {unit && (unit === '°' ? unit : ` ${shownName(unit)}`)}
  </output>
)
