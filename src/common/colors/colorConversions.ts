/**
 * Conversions between colour models. Each takes the channels as a list and gives three unrounded numbers: red, green
 * and blue from 0 to 255, hues in degrees, everything else in per cent. Alpha is not carried over.
 */
export type Channels = readonly number[]
export type Triple = [number, number, number]

/**
 * Reads three entries only; an alpha in fourth place is left behind here.
 */
const scaled = (list: Channels, ...divisors: Triple): Triple => [
  list[0] / divisors[0],
  list[1] / divisors[1],
  list[2] / divisors[2],
]
const unit = (rgb: Channels) => scaled(rgb, 255, 255, 255)
const bytes = (red: number, green: number, blue: number): Triple => [255 * red, 255 * green, 255 * blue]

/** The hue as a fraction of a turn. */
function hueOf([red, green, blue]: Triple, max: number, delta: number): number {
  // Grey has no hue, and the division below would be by zero.
  if (delta === 0) return 0
  // Red lies at 0, green at 2 and blue at 4 sixths, and the difference of the other two channels
  // shifts the hue by at most one. Magenta has red as its maximum and gives -1, which becomes 5
  // sixths, or 300 degrees.
  const sector =
    max === red ? (green - blue) / delta : max === green ? 2 + (blue - red) / delta : 4 + (red - green) / delta
  return (sector < 0 ? sector + 6 : sector) / 6
}

export function rgb2hsl(rgb: Channels): Triple {
  const c = unit(rgb)
  const max = Math.max(...c)
  const min = Math.min(...c)
  const delta = max - min
  const lightness = (max + min) / 2
  // The possible spread shrinks towards black and towards white, hence the two divisors. For [0,
  // 51, 0] maximum and delta are both 0.2, so the saturation is 100 per cent. Black and white
  // would divide zero by zero without the first case.
  const saturation = delta === 0 ? 0 : delta / (lightness <= 0.5 ? max + min : 2 - max - min)
  return [360 * hueOf(c, max, delta), 100 * saturation, 100 * lightness]
}

export function hsl2rgb(hsl: Channels): Triple {
  const [hue, saturation, lightness] = scaled(hsl, 360, 100, 100)
  if (saturation === 0) return bytes(lightness, lightness, lightness)
  // The highest channel is t2 and the lowest t1, with the lightness halfway between them. Full
  // saturation at lightness 0.5 gives 1 and 0.
  const t2 = lightness < 0.5 ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation
  const t1 = 2 * lightness - t2
  // The value of one channel at its distance along the circle: it rises over a sixth, stays at t2
  // until one half, falls until two thirds and then rests at t1. One turn is added or taken at
  // most, so the hue should lie between 0 and 360.
  const channel = (t: number) => {
    if (t < 0) t += 1
    if (t > 1) t -= 1
    if (6 * t < 1) return t1 + (t2 - t1) * 6 * t
    if (2 * t < 1) return t2
    return 3 * t < 2 ? t1 + (t2 - t1) * (2 / 3 - t) * 6 : t1
  }
  return bytes(channel(hue + 1 / 3), channel(hue), channel(hue - 1 / 3))
}

export function rgb2hsv(rgb: Channels): Triple {
  const c = unit(rgb)
  const value = Math.max(...c)
  const delta = value - Math.min(...c)
  // The value is zero only when delta is, so the guard covers the division for black too.
  return [360 * hueOf(c, value, delta), delta === 0 ? 0 : (100 * delta) / value, 100 * value]
}

export function hsv2rgb(hsv: Channels): Triple {
  // Dividing by 60 makes the whole part of the hue the sector and its fraction f the place within
  // it. There p is the lowest channel, q falls and t rises. For [120, 100, 20] the sector is 2, v
  // is 0.2, p and t are 0, and the result is [0, 51, 0].
  const [h, s, v] = scaled(hsv, 60, 100, 100)
  const f = h - Math.floor(h)
  const p = v * (1 - s)
  const q = v * (1 - s * f)
  const t = v * (1 - s * (1 - f))
  const sectors: Triple[] = [
    [v, t, p],
    [q, v, p],
    [p, v, t],
    [p, q, v],
    [t, p, v],
    [v, p, q],
  ]
  // The remainder brings 360 degrees back to the first sector; an index without an entry takes the
  // first as well.
  return bytes(...(sectors[Math.floor(h) % 6] ?? sectors[0]))
}

export function rgb2hwb(rgb: Channels): Triple {
  const c = unit(rgb)
  const max = Math.max(...c)
  const min = Math.min(...c)
  return [360 * hueOf(c, max, max - min), 100 * min, 100 * (1 - max)]
}

export function hwb2rgb(hwb: Channels): Triple {
  const [hue, w, b] = scaled(hwb, 360, 100, 100)
  // White and black that exceed 100 per cent together are scaled down in proportion. With 80 each
  // the sum is 1.6, both white and v become 0.5, and the result is grey.
  const sum = Math.max(1, w + b)
  const white = w / sum
  const v = 1 - b / sum
  const i = Math.floor(6 * hue)
  const f = 6 * hue - i
  // The middle channel rises from white to v in even sectors and falls back in odd ones.
  const n = white + (i % 2 ? 1 - f : f) * (v - white)
  const sectors: Triple[] = [
    [v, n, white],
    [n, v, white],
    [white, v, n],
    [white, n, v],
    [n, white, v],
    [v, white, n],
  ]
  // A hue of 360 gives index 6, which has no entry; the first sector with f = 0 is the same red.
  return bytes(...(sectors[i] ?? sectors[0]))
}

export function rgb2hcg(rgb: Channels): Triple {
  const c = unit(rgb)
  const max = Math.max(...c)
  const min = Math.min(...c)
  const chroma = max - min
  // The grey is the lowest channel relative to the room that chroma leaves. At full chroma there
  // is no such room, and the division would be by zero.
  return [360 * hueOf(c, max, chroma), 100 * chroma, chroma < 1 ? (100 * min) / (1 - chroma) : 0]
}

export function hcg2rgb(hcg: Channels): Triple {
  const [hue, chroma, grey] = scaled(hcg, 360, 100, 100)
  if (chroma === 0) return bytes(grey, grey, grey)
  const h6 = (hue % 1) * 6
  const v = h6 % 1
  const w = 1 - v
  const pure: Triple[] = [
    [1, v, 0],
    [w, 1, 0],
    [0, 1, v],
    [0, w, 1],
    [v, 0, 1],
    [1, 0, w],
  ]
  const [red, green, blue] = pure[Math.floor(h6)] ?? pure[5]
  // Undoes that division: a chroma of 0.4 with a grey of 2/3 adds 0.4 to each channel, so pure red
  // becomes 0.8, 0.4, 0.4.
  const rest = (1 - chroma) * grey
  return bytes(chroma * red + rest, chroma * green + rest, chroma * blue + rest)
}

/** The sRGB transfer function and matrices for the white point D65. */
export function rgb2xyz(rgb: Channels): Triple {
  // The channels are made linear first, because the matrix below holds for linear light only.
  const [r, g, b] = unit(rgb).map((c) => (c > 0.04045 ? ((c + 0.055) / 1.055) ** 2.4 : c / 12.92))
  return [
    100 * (0.4124564 * r + 0.3575761 * g + 0.1804375 * b),
    100 * (0.2126729 * r + 0.7151522 * g + 0.072175 * b),
    100 * (0.0193339 * r + 0.119192 * g + 0.9503041 * b),
  ]
}

export function xyz2rgb(xyz: Channels): Triple {
  const [x, y, z] = scaled(xyz, 100, 100, 100)
  // XYZ can describe colours that the screen's channels can't, so results are cut to 0 to 1.
  // Negative values take the linear branch and never reach the power, which would give NaN.
  const channel = (c: number) => Math.min(1, Math.max(0, c > 0.0031308 ? 1.055 * c ** (1 / 2.4) - 0.055 : 12.92 * c))
  return bytes(
    channel(3.2404542 * x - 1.5371385 * y - 0.4985314 * z),
    channel(-0.969266 * x + 1.8760108 * y + 0.041556 * z),
    channel(0.0556434 * x - 0.2040259 * y + 1.0572252 * z),
  )
}

/** Cyan, magenta, yellow and key in per cent. */
export function cmyk2rgb([cyan, magenta, yellow, key]: Channels): Triple {
  const channel = (ink: number) => (1 - ink / 100) * (1 - key / 100)
  return bytes(channel(cyan), channel(magenta), channel(yellow))
}

export function rgb2cmyk(rgb: Channels): [...Triple, number] {
  const c = unit(rgb)
  const max = Math.max(...c)
  // Black has no ink and a key of 100; without the guard it would divide zero by zero. For [0, 51,
  // 0] the inks are 100, 0 and 100 with a key of 80.
  const ink = (channel: number) => (max === 0 ? 0 : 100 * (1 - channel / max))
  return [ink(c[0]), ink(c[1]), ink(c[2]), 100 * (1 - max)]
}

/** Grey in per cent, 100 is white. */
export const gray2rgb = ([grey]: Channels): Triple => bytes(grey / 100, grey / 100, grey / 100)

/**
 * These shortcuts run through RGB, so they lose what RGB can't hold, such as the hue of a grey.
 */
export const hsl2hcg = (hsl: Channels): Triple => rgb2hcg(hsl2rgb(hsl))
export const hsv2hcg = (hsv: Channels): Triple => rgb2hcg(hsv2rgb(hsv))
export const hwb2hcg = (hwb: Channels): Triple => rgb2hcg(hwb2rgb(hwb))
export const hcg2hsl = (hcg: Channels): Triple => rgb2hsl(hcg2rgb(hcg))
export const hcg2hsv = (hcg: Channels): Triple => rgb2hsv(hcg2rgb(hcg))
export const hcg2hwb = (hcg: Channels): Triple => rgb2hwb(hcg2rgb(hcg))
