import { CloseOutlined } from '@ant-design/icons'
import { useEffect, useState } from 'react'
import { useText } from '#ui/kit/context.ts'
import { useViewer } from '../context.ts'
import { MemoryOfWindows } from '../memory.ts'

/** Not every browser tells. */
const heap = () =>
  (performance as Performance & { memory?: { usedJSHeapSize: number; jsHeapSizeLimit: number } }).memory

const INTERVAL = 30_000

/** The windows of one browser share its memory: beyond this part of what a window may use, it gets slow. */
const SHARE = 0.75

/** Warns before the windows of the viewer have used up the memory. */
export default function MemoryNotice() {
  const text = useText()
  const { events } = useViewer()
  const [isShort, setShort] = useState(false)
  const [isClosed, setClosed] = useState(false)
  useEffect(() => {
    const limit = heap()?.jsHeapSizeLimit
    if (!limit) return
    const memory = new MemoryOfWindows(() => heap()?.usedJSHeapSize ?? 0)
    const end = memory.total.changed.addEventListener(() => setShort(memory.total.value > SHARE * limit))
    events.emit('onMemoryFree')
    memory.count()
    const timer = setInterval(() => memory.count(), INTERVAL)
    return () => {
      clearInterval(timer)
      end()
      memory.dispose()
    }
  }, [events])
  if (!isShort || isClosed) return null
  return (
    <div className="viewer-loading" role="alert">
      {text('memory.memoryUsageMessage')}
      <button type="button" aria-label={text('noun.dialog.close')} onClick={() => setClosed(true)}>
        <CloseOutlined aria-hidden />
      </button>
    </div>
  )
}
