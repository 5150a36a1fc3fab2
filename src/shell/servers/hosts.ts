import type { Settings } from '../protocol.ts'

const isThisMachine = (host: string) => /^(localhost|[\w.-]+\.localhost|127(\.\d+){3}|\[::1\])(:\d+)?$/.test(host)

/** Everything goes over https, except to this machine itself. */
export const serverAddress = (host: string): string => `${isThisMachine(host) ? 'http' : 'https'}://${host}`

/** The host name, with its port, in what somebody typed or pasted. Nothing when there is none. */
export function readHost(typed: string): string | undefined {
  const text = typed.trim().replace(/^https?:\/\//i, '')
  if (!text || /[\s@\\]/.test(text) || !URL.canParse(`https://${text}`)) return undefined
  // The usual port is no part of a host name.
  return new URL(`https://${text}`).host
}

export const officialHost = (settings: Settings, configured: string): string =>
  settings.officialHost === 'unknown' ? configured : settings.officialHost

/** The drawing server in use. */
export const chosenHost = (settings: Settings, configured: string): string =>
  settings.host === 'unknown' || settings.host === 'official' ? officialHost(settings, configured) : settings.host
