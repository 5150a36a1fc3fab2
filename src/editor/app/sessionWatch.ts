const CHECK_INTERVAL = 10_000

export interface SessionWatchOptions {
  /** Milliseconds without an answer that are allowed; 0 or less starts no watch, -1 ends a running one. */
  expireTime(): number
  /** When the server last answered, in milliseconds since 1970. */
  lastResponse(): number
  onExpired(): void
}

/** Notices that the server has not answered for long. Returns what ends it. */
export function validToken({ expireTime, lastResponse, onExpired }: SessionWatchOptions): () => void {
  if (expireTime() <= 0) return () => undefined
  const timer = setInterval(() => {
    const allowed = expireTime()
    const isExpired = allowed !== -1 && Date.now() - lastResponse() > allowed
    if (allowed !== -1 && !isExpired) return
    clearInterval(timer)
    if (isExpired) onExpired()
  }, CHECK_INTERVAL)
  return () => clearInterval(timer)
}
