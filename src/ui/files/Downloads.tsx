/*
 * Shows a card for each download that the page's manager knows, with progress and a cancel button
 * while it runs and a retry button once it has failed. The manager owns the records. Its `changed`
 * event renders the list again, and the cards, which aren't memoised, then read their records
 * afresh.
 */
import { Button, Progress } from 'antd'
import { useEventCount, usePage, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { DownloadManager, type DownloadRecord } from './downloadManager.ts'
import './files.css'
import { isOver, STAGE_STATUS } from './stages.ts'

const MINUTE = 60

function titleOf({ stage, isCancelled }: DownloadRecord): string {
  return isCancelled ? 'download.cancelled' : STAGE_STATUS[stage].title
}

function DownloadProgressCard({ manager, id }: { manager: DownloadManager; id: string }) {
  const text = useText()
  const record = manager.getNotification(id)
  // The card is given only an id, so a record that can't be found draws nothing.
  if (!record) return null
  // Until a percentage is known, the bar stands at the start value of its stage.
  const { stage, fileName, percentage = STAGE_STATUS[stage].start, speed, estimatedTime = 0, reason } = record
  const isFailed = stage === -1
  const left = estimatedTime < MINUTE ? 'download.seconds' : 'download.minutes'
  // Minutes are rounded up: 59 stays 59 seconds, while 61 becomes 2 minutes.
  const count = estimatedTime < MINUTE ? estimatedTime : Math.ceil(estimatedTime / MINUTE)
  return (
    <section className="download" aria-label={fileName}>
      <div className="download-title" role="status">
        {isOver(stage) && <Icon name={isFailed ? 'error' : 'check'} size={16} />}
        <strong>{text(titleOf(record), { name: fileName })}</strong>
        {!isOver(stage) && <span>{percentage} %</span>}
      </div>
      <div className="download-name" title={fileName}>
        {reason ? text(reason.id, reason.values as Record<string, string>) : fileName}
      </div>
      {!isOver(stage) && (
        <>
          <Progress percent={percentage} showInfo={false} size="small" />
          <div className="download-foot">
            <span>{speed ? `${speed} MB/s, ${text(left, { count })}` : ''}</span>
            <Button size="small" onClick={() => manager.cancel(id)}>
              {text('noun.dialog.cancel')}
            </Button>
          </div>
        </>
      )}
      {isFailed && (
        <div className="download-foot">
          <span />
          <Button size="small" onClick={() => manager.retry(id)}>
            {text('noun.retry')}
          </Button>
        </div>
      )}
    </section>
  )
}

/** What is being saved, above the corner of the status bar. */
export default function Downloads() {
  const { downloads } = usePage().app
  // Any other kind of `downloads`, or none, leaves the list undrawn.
  const manager = downloads instanceof DownloadManager ? downloads : undefined
  // Stands before the early return and runs even without a manager, because hooks must be called
  // in the same order on each render.
  useEventCount(manager?.changed)
  if (!manager?.notifications.size) return null
  return (
    <div className="downloads">
      {[...manager.notifications.keys()].map((id) => (
        <DownloadProgressCard key={id} manager={manager} id={id} />
      ))}
    </div>
  )
}
