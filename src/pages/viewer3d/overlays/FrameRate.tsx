import { useObservable, useViewer } from '../context.ts'

/** Frames in a second, while somebody wants to know them. */
export default function FrameRate() {
  const rate = useObservable(useViewer().frameRate)
  return rate === undefined ? null : <output className="viewer-frames">{rate} fps</output>
}
