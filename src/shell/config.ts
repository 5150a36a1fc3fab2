import { homedir } from 'node:os'
import { dirname, join } from 'node:path'

/** Where the program finds and keeps its files. */
export interface Paths {
  /** The built pages. */
  pages: string
  userData: string
  /** Unpacked drawing packages. */
  vmd: string
  /** Unpacked packages of models in space. */
  v3d: string
  updates: string
}

/** What whoever installs the program may set. */
export interface Config {
  paths: Paths
  /** The browser that shows the window, with further flags for it. */
  browser: string
  browserFlags: string[]
  officialHost: string
  /** Signs the owner of the official server in once, when that was started with this program. */
  ownerTicket?: string
  developmentHost?: string
  sourceHost?: string
  landingHost?: string
  /** The domain of whoever runs the official server. */
  domain?: string
  /** An address that tells whether there is a network at all. */
  publicSite?: string
  /** Enciphers the settings file. */
  settingsKey?: string
  updateAddress?: string
  /** The public key, in PEM form, whose signature an update needs. */
  updateKey?: string
}

function userDataFolder(env: NodeJS.ProcessEnv, platform: NodeJS.Platform): string {
  if (platform === 'win32') return join(env.APPDATA ?? join(homedir(), 'AppData', 'Roaming'), 'Velmora CAD')
  if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support', 'Velmora CAD')
  return join(env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'velmora-cad')
}

export function initEnv(script: string, env = process.env, platform = process.platform): Config {
  const userData = env.DESKTOP_DATA || userDataFolder(env, platform)
  return {
    paths: {
      pages: join(dirname(script), '..', 'pages'),
      userData,
      vmd: join(userData, 'vmd'),
      v3d: join(userData, 'v3d'),
      updates: join(userData, 'update'),
    },
    browser: env.CHROMIUM || 'chromium',
    browserFlags: env.CHROMIUM_FLAGS?.split(/\s+/).filter(Boolean) ?? [],
    // The server that `npm start` starts on this machine.
    officialHost: env.OFFICIAL_HOST || `localhost:${env.PORT || 5180}`,
    ownerTicket: env.OWNER_TICKET,
    developmentHost: env.DEVELOPMENT_HOST,
    sourceHost: env.SOURCE_HOST,
    landingHost: env.LANDING_HOST,
    domain: env.OFFICIAL_DOMAIN,
    publicSite: env.PUBLIC_SITE,
    settingsKey: env.SETTINGS_KEY,
    updateAddress: env.UPDATE_ADDRESS,
    updateKey: env.UPDATE_KEY?.replaceAll('\\n', '\n'),
  }
}
