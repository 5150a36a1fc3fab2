/*
 * Shows point styles as small SVG figures and lets one be chosen by its code. Code 0 stands for
 * following the drawing and has no figure.
 */
import { figureCurves, figureTypes, hasDot, PointTypeEnum, runOf } from '#database/entities/point/figures.ts'
import { useText } from '../kit/context.ts'
import { FieldSelect } from './FieldSelect.tsx'
import type { FieldInputs } from './fieldProps.ts'

/**
 * The view box reaches 12 units each way, so 2 units remain around the figure for the width of its
 * stroke.
 */
const HALF = 10
const isSingleDot = (type: number) => type === PointTypeEnum.POINT

/** How points of this code look. */
export function PointFigure({ type, size = 16 }: { type: number; size?: number }) {
  const runs = figureCurves(type, HALF, { x: 0, y: 0 }).map((curve) => runOf(curve, 24))
  // SVG counts y downwards, so y is negated: a run from (0, 0) to (10, 10) becomes "M0 0L10 -10".
  const path = runs.map((run) => `M${run.map(({ x, y }) => `${x} ${-y}`).join('L')}`).join('')
  return (
    <svg className="icon" viewBox="-12 -12 24 24" width={size} height={size} strokeWidth={1.5} aria-hidden="true">
      <path d={path} />
      {(hasDot(type) || isSingleDot(type)) && <circle r={1} />}
    </svg>
  )
}

/** The figure of one point; without one of its own it follows the drawing. */
export default function PointStyleField({ value, field: _field, ...props }: FieldInputs<number>) {
  const text = useText()
  // A text such as "*Varies*" gives NaN, which is not above 0, so it is shown without a figure.
  const cell = (type: unknown) => (
    <span className="field-row">
      {Number(type) > 0 && <PointFigure type={Number(type)} />}
      <span>{type === 0 ? text('field.ofDrawing') : typeof type === 'number' ? type : String(type)}</span>
    </span>
  )
  return (
    <FieldSelect<string | number>
      {...props}
      value={value ?? 0}
      options={[0, ...Object.values(PointTypeEnum).slice(0, 1), ...figureTypes].map((type) => ({
        value: type,
        label: cell(type),
      }))}
      labelRender={({ value: type }) => cell(type)}
      onChange={(type) => props.onChange(Number(type))}
    />
  )
}
