import { type LineSample, sampleOf } from './lineTypes.ts'
import type { LineTypeRecord } from '#database/core/objects/renderer.ts'

interface Props {
  /** Without one the line is continuous. */
  lineType?: LineTypeRecord
  /** In pixels. */
  width?: number
  strokeWidth?: number
}

const continuous: LineSample = { dashes: [], texts: [] }
const HEIGHT = 12

/** A piece of line in the colour of the text. */
export function LineSign({ lineType, width = 48, strokeWidth = 1 }: Props) {
  const { dashes, texts } = lineType ? sampleOf(lineType, width) : continuous
  const height = Math.max(HEIGHT, strokeWidth)
  return (
    <svg className="line-sign" width={width} height={height} aria-hidden="true">
      <path d={`M0 ${height / 2}H${width}`} strokeWidth={strokeWidth} strokeDasharray={dashes.join(' ')} />
      {texts.map(({ x, size, text }) => (
        <text key={x} x={x} y={height / 2 + size / 3} fontSize={size}>
          {text}
        </text>
      ))}
    </svg>
  )
}
