/*
 * Builds signs as strokes from fixed points and, for some, from letters handed in. The exported
 * functions return a Map from a character or key to { strokes, advance }, whereas the solid signs
 * map to one bare outline without an advance. Where a function takes `letters`, it expects a Map
 * of glyphs in that same shape and copies their strokes through `placed`, which makes new points
 * and leaves the source glyphs as they were. Advances add up in the same units as the points, so a
 * sign made of several letters sets each one where the last ended. Nothing is shared between
 * calls, but entries set later in a Map replace earlier ones under the same character.
 */
import { arc, EM, placed } from './strokes.mjs'

/** Signs that no open font has in the way that drawings ask for them. */

const box = 900
/**
 * Only the double arrow needs this: its second arrow is shifted by 400 and reaches x = 1000,
 * beyond the usual box.
 */
const wide = 1100
/**
 * Half of `box`, so rings around (mid, mid) sit in the middle of the advance. The default radius
 * of 380 leaves 70 free on either side.
 */
const mid = 450
const ring = (r = 380) => arc(mid, mid, r)

/** An arrow from the lower left to the upper right. */
const runOut = (dx = 0) => [
  [
    [dx + 100, 50],
    [dx + 600, 800],
  ],
  [
    [dx + 330, 650],
    [dx + 600, 800],
    [dx + 590, 490],
  ],
]

/** Characteristics and modifiers of tolerance frames by the letter that stands for them in a text. */
export function toleranceSigns(letters) {
  // Shifting by 0.26 of the advance, half of the 0.52 scale, centres the letter on `mid`. With an
  // advance of 700 it is 364 wide and runs from 268 to 632. A capital 1000 high becomes 520 high
  // and, raised by 190, spans 190 to 710, which is centred on 450 too. The letter must be in
  // `letters`, otherwise the destructuring throws.
  const circled = (character) => {
    const { strokes, advance } = letters.get(character)
    return [ring(430), ...placed(strokes, 0.52, mid - advance * 0.26, 190)]
  }
  // Gathers its points into one stroke, so every sign below reads as a list of strokes. Closed
  // shapes repeat their first point at the end.
  const line = (...points) => points
  /** @type {Record<string, [number, number][][]>} */
  const signs = {
    a: [line([850, 100], [50, 100], [750, 800])],
    b: [line([450, 850], [450, 50]), line([50, 50], [850, 50])],
    c: [line([50, 150], [650, 150], [850, 700], [250, 700], [50, 150])],
    d: [line(...arc(mid, 200, 400, 0, 180), [850, 200])],
    e: [ring()],
    f: [line([150, 50], [450, 850]), line([450, 50], [750, 850])],
    g: [ring(250), line([30, 50], [330, 850]), line([570, 50], [870, 850])],
    h: runOut(),
    i: [line([200, 200], [700, 200]), line([50, 450], [850, 450]), line([200, 700], [700, 700])],
    j: [ring(270), line([450, 20], [450, 880]), line([20, 450], [880, 450])],
    k: [arc(mid, 200, 400, 0, 180)],
    l: circled('L'),
    m: circled('M'),
    n: [ring(330), line([150, 20], [750, 880])],
    o: [line([100, 100], [800, 100], [800, 800], [100, 800], [100, 100])],
    p: circled('P'),
    q: circled('E'),
    r: [ring(), ring(200)],
    s: circled('S'),
    t: [...runOut(), ...runOut(400)],
    u: [line([50, 450], [850, 450])],
    v: [line([100, 700], [100, 200], [800, 200], [800, 700])],
    w: [line([100, 700], [450, 200], [800, 700])],
    x: [line([150, 800], [750, 800]), line([450, 800], [450, 100]), line([300, 330], [450, 100], [600, 330])],
    y: [line([50, 450], [850, 450]), line([200, 200], [200, 700], [750, 450], [200, 200])],
    z: [line([100, 650], [100, 150], [850, 150], [100, 650])],
  }
  // The keys are not always the letter that is drawn: q, for instance, holds a circled E. Every
  // sign gets the advance of `box` except t, which gets 1200 to make room for its second arrow.
  return new Map(
    Object.entries(signs).map(([key, strokes]) => [key, { strokes, advance: key === 't' ? wide + 100 : box }]),
  )
}

/** Small letters beside the signs of steel grades that are told apart by them. */
const gradeLetters = {
  R: [
    [
      [0, 0],
      [0, 300],
      [130, 300],
      [180, 260],
      [180, 190],
      [130, 150],
      [0, 150],
    ],
    [
      [90, 150],
      [180, 0],
    ],
  ],
  H: [
    [
      [0, 0],
      [0, 300],
    ],
    [
      [180, 0],
      [180, 300],
    ],
    [
      [0, 150],
      [180, 150],
    ],
  ],
  T: [
    [
      [0, 300],
      [180, 300],
    ],
    [
      [90, 300],
      [90, 0],
    ],
  ],
}

/**
 * Signs for grades of reinforcing steel: under the numbers 130 to 133, as texts name them (%%130), and under the private
 * characters that labels of bars hold.
 */
export function steelSigns() {
  // The circle spans x from 90 to 610 and the upright stands at its centre, x = 350, which is the
  // middle of the 700 advance that `sign` gives.
  const bar = [
    arc(350, 480, 260),
    [
      [350, 0],
      [350, EM],
    ],
  ]
  // A level stroke centred on the upright at x = 350; the grades differ only in how many of these
  // they have and at what height.
  const foot = (y) => [
    [150, y],
    [550, y],
  ]
  // Here `letters` is a string of keys of `gradeLetters`, not a Map of glyphs. Those letters are
  // 300 high, so raising them by EM - 300 puts their tops level with the em. Each takes 250: for
  // 'RH' the R covers x from 680 to 860, the H from 930 to 1110, and the advance is 1200. A key
  // without a drawing makes `placed` throw.
  const sign = (strokes, letters = '') => ({
    strokes: [
      ...strokes,
      ...[...letters].flatMap((letter, i) => placed(gradeLetters[letter], 1, 680 + i * 250, EM - 300)),
    ],
    advance: 700 + letters.length * 250,
  })
  // The position in this list is the offset from both 130 and 0xe530, so reordering or inserting a
  // grade moves the characters of those after it.
  const grades = [bar, [...bar, foot(0)], [...bar, foot(0), foot(100)], [...bar, foot(0), foot(100), foot(EM)]]
  // The grade at index 1 is skipped, as no lettered sign is built on it.
  const [plain, , ribbed, strong] = grades
  // Both runs hold the same four drawings, so a text code and a private character for one grade
  // look alike. The lettered signs and the last one, with an extra foot 100 below the top, exist
  // only as private characters.
  return new Map([
    ...grades.map((strokes, i) => [String.fromCharCode(130 + i), sign(strokes)]),
    ...grades.map((strokes, i) => [String.fromCharCode(0xe530 + i), sign(strokes)]),
    ['\ue539', sign(plain, 'R')],
    ['\ue53a', sign(plain, 'RH')],
    ['\ue53b', sign(ribbed, 'T')],
    ['\ue53c', sign(strong, 'T')],
    ['\ue53e', sign([...strong, foot(EM - 100)])],
  ])
}

/**
 * For signs of the common 900 advance, with each stroke as its own argument. Inside `steelSigns` a
 * local function of the same name, with other parameters, hides this one.
 */
const sign = (...strokes) => ({ strokes, advance: 900 })

/**
 * One full sine period in twelve steps, from x = 100 to 800. At i = 3 the point is (275, y + 70),
 * the crest; at i = 9 it is (625, y - 70), the trough.
 */
const wave = (y) => Array.from({ length: 13 }, (_, i) => [100 + (i * 700) / 12, y + 70 * Math.sin((i * Math.PI) / 6)])

/** Signs that are areas, each the outline of one. */
export const solidSigns = new Map(
  Object.entries({
    '■': [
      [50, 0],
      [50, 800],
      [850, 800],
      [850, 0],
    ],
    '●': arc(450, 400, 400).slice(1).reverse(),
    '▲': [
      [50, 0],
      [450, 800],
      [850, 0],
    ],
    '▼': [
      [50, 800],
      [850, 800],
      [450, 0],
    ],
    '◆': [
      [450, 0],
      [50, 400],
      [450, 800],
      [850, 400],
    ],
    '★': Array.from({ length: 10 }, (_, i) => {
      // Ten corners, 36 degrees apart and clockwise from the top, with even ones at radius 450 and
      // odd ones at 175. So i = 0 gives (450, 850) and i = 1 about (553, 542). The other outlines
      // here run clockwise as well, which is why the disc reverses its arc; it also drops the
      // first point, which would repeat the last.
      const [angle, r] = [((90 - 36 * i) * Math.PI) / 180, i % 2 ? 175 : 450]
      return [450 + r * Math.cos(angle), 400 + r * Math.sin(angle)]
    }),
  }),
)

/** Signs that the stroke data lack, made for a font whose letters are `letters`. */
export function drawingSigns(letters) {
  // Gives undefined for a character that `letters` lacks, and `joined` then throws as it reads the
  // strokes.
  const of = (character) => letters.get(character)
  // Sets scaled glyphs side by side; each part is a character, its size and how far it is raised.
  // For a raised 2 after m, size 0.45 and rise 560 bring a figure 1000 high up to 1010, and the
  // total advance is that of m plus 0.45 times that of 2.
  const joined = (...parts) => {
    let advance = 0
    const strokes = []
    for (const [character, size, rise] of parts) {
      const glyph = of(character)
      strokes.push(...placed(glyph.strokes, size, advance, rise))
      advance += glyph.advance * size
    }
    return { strokes, advance }
  }
  const slashed = {
    strokes: [
      arc(480, 500, 400),
      [
        [120, -60],
        [840, 1060],
      ],
    ],
    advance: 960,
  }
  // `tip` is the x of the point and `ends` that of the two open ends, so swapping the two numbers
  // mirrors the sign: 150 and 850 open to the right, 850 and 150 to the left.
  const compare = (tip, ends) => ({
    strokes: [
      [
        [ends, 900],
        [tip, 550],
        [ends, 200],
      ],
      [
        [150, 60],
        [850, 60],
      ],
    ],
    advance: EM,
  })
  // The two forms of phi reuse the plain steel sign, so a change to that drawing shows in them
  // too.
  return new Map([
    ['∅', slashed],
    ['Φ', { strokes: steelSigns().get(String.fromCharCode(130)).strokes, advance: 700 }],
    ['φ', { strokes: steelSigns().get(String.fromCharCode(130)).strokes, advance: 700 }],
    ['≤', compare(150, 850)],
    ['≥', compare(850, 150)],
    ['℃', joined(['°', 1, 0], ['C', 1, 0])],
    ['㎡', joined(['m', 1, 0], ['2', 0.45, 560])],
    ['㎥', joined(['m', 1, 0], ['3', 0.45, 560])],
    ['㎜', joined(['m', 1, 0], ['m', 1, 0])],
    [
      '√',
      {
        strokes: [
          [
            [50, 450],
            [200, 500],
            [400, 0],
            [700, 1050],
          ],
        ],
        advance: 750,
      },
    ],
    [
      '△',
      {
        strokes: [
          [
            [50, 0],
            [850, 0],
            [450, 800],
            [50, 0],
          ],
        ],
        advance: 900,
      },
    ],
    [
      'Δ',
      {
        strokes: [
          [
            [50, 0],
            [850, 0],
            [450, EM],
            [50, 0],
          ],
        ],
        advance: 900,
      },
    ],
    [
      '□',
      {
        strokes: [
          [
            [50, 0],
            [850, 0],
            [850, 800],
            [50, 800],
            [50, 0],
          ],
        ],
        advance: 900,
      },
    ],
    ['○', { strokes: [arc(450, 400, 400)], advance: 900 }],
    [
      '▽',
      sign([
        [50, 800],
        [850, 800],
        [450, 0],
        [50, 800],
      ]),
    ],
    [
      '◇',
      sign([
        [450, 0],
        [850, 400],
        [450, 800],
        [50, 400],
        [450, 0],
      ]),
    ],
    ['◎', sign(arc(450, 400, 400), arc(450, 400, 220))],
    [
      '∠',
      sign([
        [850, 50],
        [50, 50],
        [700, 800],
      ]),
    ],
    [
      '⊥',
      sign(
        [
          [50, 50],
          [850, 50],
        ],
        [
          [450, 50],
          [450, 850],
        ],
      ),
    ],
    [
      '∥',
      sign(
        [
          [300, 0],
          [300, 900],
        ],
        [
          [600, 0],
          [600, 900],
        ],
      ),
    ],
    [
      '≠',
      sign(
        [
          [100, 350],
          [800, 350],
        ],
        [
          [100, 600],
          [800, 600],
        ],
        [
          [250, 150],
          [650, 800],
        ],
      ),
    ],
    ['≈', sign(wave(350), wave(600))],
    [
      '→',
      sign(
        [
          [50, 400],
          [850, 400],
        ],
        [
          [600, 600],
          [850, 400],
          [600, 200],
        ],
      ),
    ],
    [
      '←',
      sign(
        [
          [50, 400],
          [850, 400],
        ],
        [
          [300, 600],
          [50, 400],
          [300, 200],
        ],
      ),
    ],
    [
      '↑',
      sign(
        [
          [450, 0],
          [450, 900],
        ],
        [
          [250, 650],
          [450, 900],
          [650, 650],
        ],
      ),
    ],
    [
      '↓',
      sign(
        [
          [450, 0],
          [450, 900],
        ],
        [
          [250, 250],
          [450, 0],
          [650, 250],
        ],
      ),
    ],
  ])
}

/**
 * The index is the offset from the character 0x2160, so the order must stay from one to ten.
 */
const roman = ['I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX', 'X']

/** What stands between Chinese characters, each as wide as one of them. */
export function wideSigns(letters, size) {
  const signs = new Map()
  // `width` is measured before scaling. With a size of 1400, a width of 600 and scale 1, the
  // strokes move right by 400. A drawing wider than `size` gets a negative shift and sticks out on
  // both sides.
  const centred = (strokes, width, scale = 1, rise = 0) => ({
    strokes: placed(strokes, scale, (size - width * scale) / 2, rise),
    advance: size,
  })
  // The wide forms follow the plain ones at a fixed distance.
  for (let code = 0x21; code <= 0x7e; code++) {
    // Characters that `letters` lacks are skipped here, whereas the helpers below throw on a
    // missing one.
    const glyph = letters.get(String.fromCharCode(code))
    if (glyph) signs.set(String.fromCharCode(code + 0xfee0), centred(glyph.strokes, glyph.advance))
  }
  const left = (character, source, dx) => {
    const glyph = letters.get(source)
    signs.set(character, { strokes: placed(glyph.strokes, 1, dx), advance: size })
  }
  // These three replace the centred forms that the loop has just set under the same characters, so
  // they must come after it.
  left('，', ',', 100)
  left('；', ';', 100)
  left('：', ':', 100)
  // The strokes and the summed advance are already scaled, so `centred` is called with its default
  // scale of 1; passing `scale` on would apply it twice.
  const text = (word, scale) => {
    let advance = 0
    const strokes = []
    for (const c of word) {
      strokes.push(...placed(letters.get(c).strokes, scale, advance))
      advance += letters.get(c).advance * scale
    }
    return centred(strokes, advance)
  }
  // Words of three or four letters are narrowed, and lowered with it, to fit the same width.
  for (const [i, word] of roman.entries())
    signs.set(String.fromCharCode(0x2160 + i), text(word, word.length > 2 ? 0.75 : 1))
  // 0x245f + 1 is the circled one. The number is centred sideways by `text` and then raised. With
  // a size of 1400 the circle's centre is at 560; a single figure 1000 high, scaled to 600 and
  // raised by 238, has its middle at 538, and two figures scaled to 420 and raised by 336 have
  // theirs at 546.
  for (let n = 1; n <= 20; n++) {
    const inner = text(String(n), n > 9 ? 0.42 : 0.6)
    const strokes = [
      arc(size / 2, size * 0.4, size * 0.44),
      ...placed(inner.strokes, 1, 0, size * (n > 9 ? 0.24 : 0.17)),
    ]
    signs.set(String.fromCharCode(0x245f + n), { strokes, advance: size })
  }
  // Most points are fixed, opening marks to the right and closing ones to the left, reaching x =
  // 1150, so `size` has to be larger than that to hold them. The dash runs the full width, so that
  // two in a row join. The ideographic space has no strokes but still gets its advance.
  const lines = {
    '。': [arc(200, 90, 110)],
    '、': [
      [
        [100, 200],
        [300, 0],
      ],
    ],
    '·': [
      [
        [size / 2 - 40, 450],
        [size / 2 + 40, 450],
      ],
    ],
    '—': [
      [
        [0, 450],
        [size, 450],
      ],
    ],
    '…': [1, 3, 5].map((n) => [
      [(size * n) / 6 - 30, 450],
      [(size * n) / 6 + 30, 450],
    ]),
    '《': [
      [
        [900, 1050],
        [600, 450],
        [900, -150],
      ],
      [
        [1150, 1050],
        [850, 450],
        [1150, -150],
      ],
    ],
    '》': [
      [
        [100, 1050],
        [400, 450],
        [100, -150],
      ],
      [
        [350, 1050],
        [650, 450],
        [350, -150],
      ],
    ],
    '【': [
      [
        [1150, 1100],
        [800, 1100],
        [800, -150],
        [1150, -150],
      ],
      [
        [1150, 1100],
        [950, 800],
        [950, 150],
        [1150, -150],
      ],
    ],
    '】': [
      [
        [90, 1100],
        [440, 1100],
        [440, -150],
        [90, -150],
      ],
      [
        [90, 1100],
        [290, 800],
        [290, 150],
        [90, -150],
      ],
    ],
    '「': [
      [
        [1100, 1050],
        [750, 1050],
        [750, 300],
      ],
    ],
    '」': [
      [
        [140, -150],
        [490, -150],
        [490, 600],
      ],
    ],
    '“': [
      [
        [750, 1050],
        [650, 800],
      ],
      [
        [1000, 1050],
        [900, 800],
      ],
    ],
    '”': [
      [
        [340, 1050],
        [240, 800],
      ],
      [
        [590, 1050],
        [490, 800],
      ],
    ],
    '‘': [
      [
        [1000, 1050],
        [900, 800],
      ],
    ],
    '’': [
      [
        [340, 1050],
        [240, 800],
      ],
    ],
    '\u3000': [],
  }
  for (const [character, strokes] of Object.entries(lines)) signs.set(character, { strokes, advance: size })
  return signs
}
