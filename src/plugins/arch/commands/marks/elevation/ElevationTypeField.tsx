/*
 * Shows the elevation signs as small pictures to choose from, with a switch between two families.
 * The family is not kept as state but derived from the current value, so switching it reports
 * another type through `onChange`, and the new value then decides which signs appear. The pictures
 * are computed by the layout functions of the elevation objects around a fixed sample text.
 */
import { Segmented } from 'antd'
import type { Point } from '#geometry/base/types.ts'
import { useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import {
  defaultElevation,
  ELEVATION_TYPE,
  type ElevationAttrs,
  type ElevationType,
  hasTextLine,
} from '../../../objects/annotation/elevation/elevationProps.ts'
import * as layout from '../../../objects/annotation/elevation/layout.ts'
import { inFamily, styleOf } from './elevationStyle.ts'
import './elevationType.css'

const TEXT = '0.00'
/**
 * The layout takes the sample text to be 8 wide, and `textLength` fits the drawn text to the same
 * 8, whatever font the browser uses.
 */
const sizes = { elevation: 8, floor: 0 }
/**
 * Y is negated because it points up in the layout and down in SVG: (1, 2) and (3, 0) give `M1 -2L3
 * 0`.
 */
const pathOf = (points: readonly Point[]) => `M${points.map(({ x, y }) => `${x} ${-y}`).join('L')}`

/** The sign as it is drawn, in millimetres on paper. */
function Sign({ type }: { type: ElevationType }) {
  // With scale and ratio 1 and no rotation, the layout's numbers can serve directly as units of
  // the `viewBox`.
  const frame = { symbolScale: 1, fontSize: 3.5, drawingRatio: 1, drawingRotate: 0, textLineDist: 12, leadLineDist: 6 }
  const attrs = { ...defaultElevation, ...frame, ...styleOf(type) } as ElevationAttrs
  const { radius, reach } = layout.sizesOf(attrs)
  const [{ position, alignment, verticalMode }] = layout.textPlaces(attrs, sizes)
  const isPoint = type === ELEVATION_TYPE.DOT || type === ELEVATION_TYPE.CROSS
  const outline = type === ELEVATION_TYPE.CROSS ? layout.crossOutline(reach) : layout.triangle(attrs)
  const lines = [
    ...(hasTextLine(attrs) ? [layout.textLine(attrs)] : []),
    ...(layout.hasLead(attrs) ? [layout.leadLine(attrs)] : []),
    ...(layout.hasBaseLine(attrs) ? [layout.baseLine(attrs)] : []),
  ]
  // A cross, a sign with a text line and the hollow triangle stay outlines. The dot does not
  // depend on this, as its circle has its own branch.
  const isFilled = !isPoint && !hasTextLine(attrs) && type !== ELEVATION_TYPE.TRIANGLE_HOLLOW
  return (
    <svg viewBox="-7 -11 22 15.5" aria-hidden="true">
      {type === ELEVATION_TYPE.DOT ? (
        <circle r={radius} className="filled" />
      ) : (
        <path d={`${pathOf(outline)}Z`} className={isFilled ? 'filled' : undefined} />
      )}
      <path d={lines.map(pathOf).join('')} />
      <text
        x={position.x}
        y={-position.y + (verticalMode === 3 ? 2.8 : 0)}
        textAnchor={alignment as 'start' | 'middle' | 'end'}
        textLength={sizes.elevation}
      >
        {TEXT}
      </text>
    </svg>
  )
}

const families = ['arch', 'general'] as const

/** The signs of elevations as pictures, those of one family at a time. */
export default function ElevationTypeField({ id, value, onChange }: FieldProps<ElevationType>) {
  const text = useText()
  const family = styleOf(value).name
  const signs = Object.values(ELEVATION_TYPE).filter((type) => styleOf(type).name === family)
  return (
    <div className="elevation-types" id={id}>
      <Segmented
        block
        size="small"
        aria-label={text('arch.elevation.signs')}
        value={family}
        options={families.map((name) => ({ value: name, label: text(`arch.elevation.signs.${name}`) }))}
        onChange={(name) => onChange(inFamily(name, value))}
      />
      {signs.map((type) => {
        // The picture is hidden from screen readers, so the button needs this name.
        const name = text(`arch.elevation.type.${type}`)
        return (
          <button
            key={type}
            type="button"
            title={name}
            aria-label={name}
            aria-pressed={type === value}
            onClick={() => onChange(type)}
          >
            <Sign type={type} />
          </button>
        )
      })}
    </div>
  )
}
