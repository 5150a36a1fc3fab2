import { CloseOutlined, QuestionCircleOutlined } from '@ant-design/icons'
import { Button, InputNumber, Segmented, Select } from 'antd'
import { useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { JIGID, MEASUREFUNCID } from '#viewer3d/model/ids.ts'
import type { MeasureMessages } from '#viewer3d/tools/measuring/measureJig.ts'
import type { MeasureDialog } from '#viewer3d/tools/measuring/measureStore.ts'
import type { CoordinateSystem } from '#viewer3d/tools/measuring/projections.ts'
import { LENGTH_UNITS, type LengthUnit } from '#viewer3d/tools/measuring/values.ts'
import { useJigAttr } from '../context.ts'
import './measure.css'

const functions: [MEASUREFUNCID, icon: string][] = [
  [MEASUREFUNCID.INTELLIGENTMEASURE, 'M12 3v4M12 17v4M3 12h4M17 12h4M12 9l3 3-3 3-3-3z'],
  [MEASUREFUNCID.DISTANCE, 'M4 5v14M20 5v14M4 12h16M7.5 8.5 4 12l3.5 3.5M16.5 8.5 20 12l-3.5 3.5'],
  [MEASUREFUNCID.ANGLE, 'M20 19H4L15 5M13.5 19a9.5 9.5 0 0 0-3.5-7.5'],
  [MEASUREFUNCID.LENGTH, 'M4 7v10M20 7v10M4 12c5-7 11 7 16 0'],
  [MEASUREFUNCID.RADIUS, 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM12 12l6.5-6.5M12 12v.01'],
  [MEASUREFUNCID.AREA, 'M4 4h16v16H4zM4 12l8-8M4 20 20 4M12 20l8-8'],
  [MEASUREFUNCID.VOLUME, 'M12 3l8 4.5v9L12 21l-8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9'],
  [MEASUREFUNCID.COORDINATESYSTEM, 'M5 4v15h15M14 7v6M11 10h6'],
  [MEASUREFUNCID.PROAREA, 'M7 4h13l-3 6H4zM4 20h13M7 13v4M10.5 13v4M14 13v4'],
  [MEASUREFUNCID.DIC, 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM6 12h12M9 9l-3 3 3 3M15 9l3 3-3 3'],
  [
    MEASUREFUNCID.DEC,
    'M12 7a5 5 0 1 0 0 10 5 5 0 0 0 0-10zM3 12h4M17 12h4M4.5 9.5 7 12l-2.5 2.5M19.5 9.5 17 12l2.5 2.5',
  ],
  [MEASUREFUNCID.THREAD_GAUGE, 'M5 6.5c0-4 14-4 14 0s-14 4-14 0v11c0 4 14 4 14 0v-11'],
  [MEASUREFUNCID.RULER, 'M2.5 8.5h19v7h-19zM6 8.5v3M9 8.5v2M12 8.5v3M15 8.5v2M18 8.5v3'],
  [MEASUREFUNCID.DDVC, 'M3 4h18v4H3zM4 8v12l5-7V8M19 8v5l-5 7V8'],
  [MEASUREFUNCID.DDTC, 'M3 4h18v4H3zM6 8v9l3 3V8M18 8v9l-3 3V8M9 13h6'],
]

interface MeasureAttr {
  operationId?: MEASUREFUNCID
  unit?: LengthUnit
  accuracy?: number
  dialogs?: MeasureDialog[]
  defaultCS?: CoordinateSystem
  systems?: CoordinateSystem[]
}

const MOST_DECIMALS = 6

/** Whoever serves the page may name a document about measuring: `<link rel="help" href="…">` in its head. */
const helpDocument = () => document.head.querySelector<HTMLLinkElement>('link[rel="help"]')?.href

export default function MeasurePanel() {
  const text = useText()
  const [attr, send] = useJigAttr<MeasureAttr>(
    JIGID.MEASURE,
    'updateMeasureResTableData',
    'noticeUpdateReferenceCSManageDlg',
  )
  const { operationId, unit = 'mm', accuracy = 2, dialogs = [], defaultCS, systems = [] } = attr
  const help = helpDocument()
  return (
    <div className="measure-panel">
      <div className="measure-functions" role="toolbar">
        {functions.map(([id, path]) => (
          <button key={id} type="button" aria-pressed={id === operationId} onClick={() => send({ operationId: id })}>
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
          <Segmented block options={[...LENGTH_UNITS]} value={unit} onChange={(unit) => send({ unit })} />
        </div>
        <div>
          <label htmlFor="measure-accuracy">{text('viewer3d.measure.accuracy')}</label>
          <InputNumber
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
      {help && (
        <Button type="link" size="small" icon={<QuestionCircleOutlined />} href={help} target="_blank" rel="noopener">
          {text('viewer3d.measure.help')}
        </Button>
      )}
    </div>
  )
}

interface ResultsProps {
  dialogs: readonly MeasureDialog[]
  systems: readonly CoordinateSystem[]
  send(message: Partial<MeasureMessages>): void
}

function Results({ dialogs, systems, send }: ResultsProps) {
  const text = useText()
  const [clicked, setClicked] = useState<string>()
  return (
    <>
      <table className="measure-results">
        <tbody>
          {dialogs.map((dialog, i) => {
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
                    <div key={name}>{`${value} ${unit}`}</div>
                  ))}
                </td>
                <td>
                  <button type="button" title={text('viewer3d.measure.close')} onClick={() => send({ closeDlgId: id })}>
                    <CloseOutlined />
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
        const system = systems.find((one) => one.name === name)
        if (system) choose(system)
      }}
    />
  )
}

/** On which plane a distance is looked at. */
function PlaneChoice({ dialog, send }: { dialog: MeasureDialog } & Pick<ResultsProps, 'send'>) {
  const text = useText()
  const { id, currentProjection, coordinateSystem } = dialog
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
