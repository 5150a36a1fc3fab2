/*
 * Offers the measuring tools, the unit, decimals and coordinate system for results, and a table of
 * the results so far. The measure jig owns all of this: the panel reads its attributes and answers
 * each action with a partial message. Only the clicked row is kept here, and that row alone shows
 * the choices of plane and coordinate system. Choosing a system at the top sets the default, while
 * choosing one in a row changes that result only.
 */
import { CloseOutlined, QuestionCircleOutlined } from '@ant-design/icons'
import { Button, Segmented, Select } from 'antd'
import { useState } from 'react'
import { shownName } from '#common/storedNames.ts'
import { useText } from '#ui/kit/context.ts'
import { NumberInput } from '#ui/kit/fields/NumberInput.tsx'
import { JIGID, MEASUREFUNCID } from '#viewer3d/model/ids.ts'
import type { MeasureMessages } from '#viewer3d/tools/measuring/measureJig.ts'
import type { MeasureDialog } from '#viewer3d/tools/measuring/measureStore.ts'
import type { CoordinateSystem } from '#viewer3d/tools/measuring/projections.ts'
import { LENGTH_UNITS, type LengthUnit } from '#viewer3d/tools/measuring/values.ts'
import { useJigAttr } from '../context.ts'
import { measureTools } from '../measureTools.ts'
import './measure.css'

/**
 * What the panel reads from the jig. All fields are optional, because the panel can be drawn
 * before the jig has set them; the defaults are given where they are taken apart.
 */
interface MeasureAttr {
  operationId?: MEASUREFUNCID
  /**
   * Tells whether a tool can work on the present model. A tool it refuses is marked with
   * aria-disabled and a title but stays clickable, so its id still reaches the jig.
   */
  canMeasure?(id: MEASUREFUNCID): boolean
  unit?: LengthUnit
  accuracy?: number
  dialogs?: MeasureDialog[]
  /**
   * The choice of system is offered only when there are at least two to choose from.
   */
  defaultCS?: CoordinateSystem
  systems?: CoordinateSystem[]
}

/**
 * Upper end of the accuracy field, which takes whole numbers from 0.
 */
const MOST_DECIMALS = 6

/** Our own, unless whoever serves the page names another in its head: `<link rel="help" href="…">`. */
const helpDocument = () => document.head.querySelector<HTMLLinkElement>('link[rel="help"]')?.href ?? '?help'

export default function MeasurePanel() {
  const text = useText()
  const [attr, send] = useJigAttr<MeasureAttr>(
    JIGID.MEASURE,
    'updateMeasureResTableData',
    'noticeUpdateReferenceCSManageDlg',
  )
  // Until the jig says otherwise, every tool is open and results are in mm with two decimals. An
  // emptied accuracy field yields null, which is not sent, so the last number stays in force.
  const {
    operationId,
    canMeasure = () => true,
    unit = 'mm',
    accuracy = 2,
    dialogs = [],
    defaultCS,
    systems = [],
  } = attr
  return (
    <div className="measure-panel">
      <div className="measure-functions" role="toolbar">
        {measureTools.map(([id, path]) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === operationId}
            aria-disabled={!canMeasure(id)}
            title={canMeasure(id) ? undefined : text('viewer3d.noFaces')}
            onClick={() => send({ operationId: id })}
          >
            <svg className="viewer-icon" viewBox="0 0 24 24" aria-hidden>
              <path d={path} />
            </svg>
            {text(`dialog['${id}']`)}
          </button>
        ))}
      </div>
      <div className="param-fields">
        <div>
          <span>{text('viewer3d.measure.unit')}</span>
          <Segmented
            block
            options={LENGTH_UNITS.map((value) => ({ value, label: shownName(value) }))}
            value={unit}
            onChange={(unit) => send({ unit })}
          />
        </div>
        <div>
          <label htmlFor="measure-accuracy">{text('viewer3d.measure.accuracy')}</label>
          <NumberInput
            id="measure-accuracy"
            min={0}
            max={MOST_DECIMALS}
            precision={0}
            value={accuracy}
            onChange={(value) => value !== null && send({ accuracy: value })}
          />
        </div>
        {systems.length > 1 && (
          <div>
            <span>{text('viewer3d.measure.system')}</span>
            <SystemChoice value={defaultCS} systems={systems} choose={(defaultCS) => send({ defaultCS })} />
          </div>
        )}
      </div>
      {dialogs.length ? (
        <Results dialogs={dialogs} systems={systems} send={send} />
      ) : (
        <p className="measure-none">{text('viewer3d.measure.none')}</p>
      )}
      <Button
        type="link"
        size="small"
        icon={<QuestionCircleOutlined aria-hidden />}
        href={helpDocument()}
        target="_blank"
      >
        {text('viewer3d.measure.help')}
      </Button>
    </div>
  )
}

interface ResultsProps {
  dialogs: readonly MeasureDialog[]
  systems: readonly CoordinateSystem[]
  /**
   * Takes any part of the messages; a caller names just the one it means.
   */
  send(message: Partial<MeasureMessages>): void
}

/**
 * The table of results, one row for each dialog, numbered from 1 by position. A dialog with
 * several values stacks their names in one cell and the values in another, in the same order, so
 * that they stand side by side.
 */
function Results({ dialogs, systems, send }: ResultsProps) {
  const text = useText()
  // Holds the id and not the position, so closing a result further up does not move the selection
  // to another row. Once the clicked dialog itself is closed, the id matches no row and no choices
  // are shown.
  const [clicked, setClicked] = useState<string>()
  return (
    <>
      <table className="measure-results">
        <tbody>
          {dialogs.map((dialog, i) => {
            // The plane can be chosen only for a result with exactly two points in resultP; the
            // system does not depend on that.
            const { id, detailData } = dialog
            return (
              <tr key={id} aria-selected={id === clicked} onClick={() => setClicked(id)}>
                <td>{i + 1}</td>
                <td>
                  {detailData.map(({ name }) => (
                    <div key={name}>{text(name)}</div>
                  ))}
                  {id === clicked && dialog.resultP.length === 2 && <PlaneChoice dialog={dialog} send={send} />}
                  {id === clicked && systems.length > 1 && (
                    <SystemChoice
                      value={dialog.coordinateSystem}
                      systems={systems}
                      choose={(system) => send({ dlgCS: { dlgId: id, ...system } })}
                    />
                  )}
                </td>
                <td>
                  {detailData.map(({ name, value, unit }) => (
                    <div key={name}>{`${value} ${shownName(unit)}`}</div>
                  ))}
                </td>
                <td>
                  <button type="button" title={text('viewer3d.measure.close')} onClick={() => send({ closeDlgId: id })}>
                    <CloseOutlined aria-hidden />
                  </button>
                </td>
              </tr>
            )
          })}
        </tbody>
      </table>
      <Button onClick={() => send({ operationId: MEASUREFUNCID.CLEAR })}>{text('viewer3d.measure.closeAll')}</Button>
    </>
  )
}

interface SystemChoiceProps {
  value?: CoordinateSystem
  systems: readonly CoordinateSystem[]
  /**
   * Gets the whole system, not its name, because the row's message spreads it next to dlgId.
   */
  choose(system: CoordinateSystem): void
}

/** In which of the user's coordinate systems results are told. */
function SystemChoice({ value, systems, choose }: SystemChoiceProps) {
  const text = useText()
  return (
    <Select
      size="small"
      aria-label={text('viewer3d.measure.system')}
      value={value?.name}
      options={systems.map(({ name }) => ({ label: name, value: name }))}
      onChange={(name) => {
        // The select works with names, so the system is looked up again by name. Names have to be
        // unique: of two alike, the first would be taken.
        const system = systems.find((one) => one.name === name)
        // A name that is no longer in the list sends nothing.
        if (system) choose(system)
      }}
    />
  )
}

/** On which plane a distance is looked at. */
function PlaneChoice({ dialog, send }: { dialog: MeasureDialog } & Pick<ResultsProps, 'send'>) {
  const text = useText()
  // A result without a coordinate system is fine: pjQua is then undefined in the message.
  const { id, currentProjection, coordinateSystem } = dialog
  // The position is the number of the projection: 0 in space, 1 for xy, 2 for xz and 3 for yz. It
  // is compared with currentProjection and sent as pjMeshNUm, so the order must not change.
  const planes = [text('viewer3d.measure.inSpace'), 'xy', 'xz', 'yz']
  return (
    <Select
      size="small"
      aria-label={text('viewer3d.measure.plane')}
      value={currentProjection}
      options={planes.map((label, value) => ({ label, value }))}
      onChange={(pjMeshNUm) =>
        send({ changeDlgPj: { dlgId: id, pjMeshNUm, pjQua: coordinateSystem?.obj?.quaternion } })
      }
    />
  )
}
