/** The key in a table of names that stands for "no name". */
export const UNKNOWN = '?'

/** The name under which a text stands in a table; a text that isn't there comes back unchanged. */
export function getStr(str: string, maps: Readonly<Record<string, string | readonly string[]>>): string | undefined {
  for (const [name, texts] of Object.entries(maps)) {
    // Wrapping and flattening lets a single text and a list be searched alike, and case doesn't
    // count: "10.0" is found in the list under "10".
    if ([texts].flat().some((text) => text.toLowerCase() === str.toLowerCase())) {
      return name === UNKNOWN ? undefined : name
    }
  }
  return str
}

interface Part {
  name?: string
  version?: string
}

/** The first pattern that fits decides; its group is the version. */
type Rules = readonly (readonly [pattern: RegExp, name: string])[]

/**
 * Edge and Opera also carry "Chrome/" in their text, and Chrome carries "Safari/", so the narrower
 * names must stay above the broader ones.
 */
const browsers: Rules = [
  [/\bEdg(?:e|A|iOS)?\/([\d.]+)/, 'Edge'],
  [/\bOPR\/([\d.]+)/, 'Opera'],
  [/\b(?:Firefox|FxiOS)\/([\d.]+)/, 'Firefox'],
  [/\b(?:HeadlessChrome|Chrome|CriOS)\/([\d.]+)/, 'Chrome'],
  [/\bVersion\/([\d.]+).*\bSafari\//, 'Safari'],
]
/**
 * Chrome also names AppleWebKit, so Blink has to be tried before WebKit.
 */
const engines: Rules = [
  [/\bChrome\/([\d.]+)/, 'Blink'],
  [/\bAppleWebKit\/([\d.]+)/, 'WebKit'],
  [/\brv:([\d.]+)\).*\bGecko\//, 'Gecko'],
]
/**
 * An iPhone says "like Mac OS X" and Android says "Linux", so iOS stands before macOS and Android
 * before Linux.
 */
const systems: Rules = [
  [/\bWindows NT ([\d.]+)/, 'Windows'],
  [/\b(?:iPhone|iPad|iPod).*? OS ([\d_]+)/, 'iOS'],
  [/\bMac OS X ?([\d_.]*)/, 'macOS'],
  [/\bAndroid ?([\d.]*)/, 'Android'],
  [/\bCrOS \w+ ([\d.]+)/, 'Chrome OS'],
  [/\bLinux\b/, 'Linux'],
]
/**
 * An iPad may also say "Mobile", so the tablet rule comes first. Android with "Mobile" fails its
 * lookahead and falls through to the second rule.
 */
const devices: Rules = [
  [/\biPad\b|\bAndroid\b(?!.*\bMobile\b)/, 'tablet'],
  [/\biPhone\b|\biPod\b|\bMobile\b/, 'mobile'],
]
const processors: Rules = [
  [/\b(?:aarch64|arm64)\b/i, 'arm64'],
  [/\b(?:x86_64|x64|win64|wow64|amd64)\b/i, 'amd64'],
  [/\bi[36]86\b/i, 'ia32'],
]
const windowsVersions = { '7': '6.1', '8': '6.2', '8.1': '6.3', '10': ['6.4', '10.0'] }

function find(rules: Rules, ua: string): Part {
  for (const [pattern, name] of rules) {
    const match = pattern.exec(ua)
    // An empty or absent group leaves `version` out, as for Linux; "10_15_7" becomes "10.15.7".
    if (match) return match[1] ? { name, version: match[1].replaceAll('_', '.') } : { name }
  }
  return {}
}

/** Reads what a browser says about itself. */
export class UAParser {
  private parts!: ReturnType<UAParser['parse']>

  constructor(ua?: string) {
    this.reset(ua)
  }

  /**
   * The default holds only for undefined: an empty text is parsed as it is, and then no rule fits.
   */
  reset(ua = globalThis.navigator?.userAgent ?? ''): this {
    this.parts = this.parse(ua)
    return this
  }

  /**
   * The text is handed to each method because their default reads `parts`, which isn't set yet
   * during the first parse.
   */
  private parse(ua: string) {
    return {
      ua,
      browser: this.getBrowser(ua),
      engine: this.getEngine(ua),
      os: this.getOS(ua),
      device: this.getDevice(ua),
      cpu: this.getCPU(ua),
    }
  }

  get userAgent(): string {
    return this.parts.ua
  }

  set userAgent(ua: string) {
    this.reset(ua)
  }

  get browser() {
    return this.parts.browser
  }

  get engine() {
    return this.parts.engine
  }

  get os() {
    return this.parts.os
  }

  get device() {
    return this.parts.device
  }

  get cpu() {
    return this.parts.cpu
  }

  getBrowser(ua = this.userAgent): Part & { major?: string } {
    const browser = find(browsers, ua)
    return { ...browser, major: browser.version?.split('.')[0] }
  }

  getEngine(ua = this.userAgent): Part {
    return find(engines, ua)
  }

  getOS(ua = this.userAgent): Part {
    const os = find(systems, ua)
    // "6.1" becomes "7"; a number that the table lacks, such as "6.0", stays as it is.
    return os.name === 'Windows' && os.version ? { ...os, version: getStr(os.version, windowsVersions) } : os
  }

  getDevice(ua = this.userAgent): { type?: string } {
    return { type: find(devices, ua).name }
  }

  getCPU(ua = this.userAgent): { architecture?: string } {
    return { architecture: find(processors, ua).name }
  }

  toString(): string {
    return this.userAgent
  }
}
