import type { DownloadProgress } from '../host.ts'

export interface DownloadState {
  /** Such as "350KB/s"; nothing while it isn't known. */
  speed: string
  minute: number
  second: number
}

/** Speed and time left, from two samples. Without time between them nothing is known. */
export function getDownloadState(sample: DownloadProgress, previous: DownloadProgress): DownloadState {
  const duration = sample.timeStamp - previous.timeStamp
  if (duration <= 0) return { speed: '', minute: 0, second: 0 }
  const rate = ((sample.loaded - previous.loaded) / duration / 1024) * 1000
  const speed = rate > 1000 ? `${(rate / 1024).toFixed(2)}MB/s` : `${Math.round(rate)}KB/s`
  const left = Math.round((sample.total - sample.loaded) / 1024 / rate)
  if (!Number.isFinite(left) || left < 0) return { speed, minute: 0, second: 0 }
  return { speed, minute: Math.floor(left / 60), second: left % 60 }
}
