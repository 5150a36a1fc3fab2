/** What a file goes through until it lies on the user's disk, and which part of the way each stage is. */
export const STAGE_STATUS = {
  [-1]: { title: 'download.fail', start: 0, end: 0 },
  0: { title: 'download.pending', start: 0, end: 5 },
  1: { title: 'download.queue', start: 5, end: 30 },
  2: { title: 'download.fold', start: 30, end: 35 },
  3: { title: 'download.pack', start: 35, end: 40 },
  4: { title: 'download.downloading', start: 40, end: 100 },
  5: { title: 'download.finished', start: 100, end: 100 },
} as const
export type Stage = keyof typeof STAGE_STATUS

export const isOver = (stage: Stage): boolean => stage === -1 || stage === 5

export interface Transfer {
  /** In milliseconds. */
  start: number
  previousTime: number
  previousLoaded: number
}

export interface TransferProgress {
  percentage: number
  /** Since the last report, close to megabytes a second. */
  speed: number
  /** In seconds. */
  estimatedTime: number
}

const finite = (n: number) => (Number.isFinite(n) ? n : 0)

/** `total` is 0 when the server doesn't say how long the file is. */
export function transferProgress(transfer: Transfer, loaded: number, total: number, now: number): TransferProgress {
  const { start, end } = STAGE_STATUS[4]
  const share = total ? loaded / total : Number.NaN
  const speed = (loaded - transfer.previousLoaded) / (now - transfer.previousTime) / 1024
  const rate = loaded / ((now - transfer.start) / 1000)
  return {
    percentage: Math.round(finite(start + share * (end - start))),
    speed: Math.round(finite(speed) * 100) / 100,
    estimatedTime: Math.round(Math.max(0, finite((total - loaded) / rate))),
  }
}
