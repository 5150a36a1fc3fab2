/*
 * Makes the Cyrillic letters for a stroke font from its Latin ones. Capitals that look Latin are
 * taken over, and the others are drawn from the strokes below, with room beside them that follows
 * the font's own "H". Small letters begin as shrunken capitals, and those with a shape of their
 * own replace them afterwards. The order of these steps matters, because each writes over what the
 * one before has put into the same map.
 */
import { arc, EM, placed } from './strokes.mjs'

/** Cyrillic letters, which the stroke data lack. Those that look like Latin ones are made of them. */

/** Height and width of a small letter beside its capital. */
const SMALL = 0.667
const NARROW = 0.78
/**
 * The room beside a letter is never less: where "H" starts at 90, 130 is used.
 */
const LEAST_SIDE = 130

/**
 * Points on a circle of radius 1, stretched to both radii. A step covers 15 degrees at most, so a
 * full turn has 24 and the half turn of a bowl 12. With `from` above `to` it runs clockwise.
 */
const oval = (cx, cy, rx, ry, from = 0, to = 360) =>
  arc(0, 0, 1, from, to, Math.ceil(Math.abs(to - from) / 15)).map(([x, y]) => [cx + x * rx, cy + y * ry])

/** What closes a letter below, as in "Ь", beside a stem at `x`. */
const bowl = (x, width = 600) => [[x, 0], ...oval(x + width - 280, 280, 280, 280, -90, 90), [x, 560]]

/** Without the room beside them; each is as wide as it says. */
const capitals = {
  Б: [
    600,
    [
      [
        [560, EM],
        [0, EM],
        [0, 0],
      ],
      bowl(0),
    ],
  ],
  Г: [
    540,
    [
      [
        [0, 0],
        [0, EM],
        [540, EM],
      ],
    ],
  ],
  Д: [
    780,
    [
      [
        [0, -200],
        [0, 0],
        [780, 0],
        [780, -200],
      ],
      [
        [90, 0],
        [240, EM],
        [650, EM],
        [650, 0],
      ],
    ],
  ],
  Ж: [
    880,
    [
      [
        [0, EM],
        [440, 500],
        [0, 0],
      ],
      [
        [880, EM],
        [440, 500],
        [880, 0],
      ],
      [
        [440, EM],
        [440, 0],
      ],
    ],
  ],
  З: [560, [[...oval(290, 760, 240, 240, 150, -90), ...oval(290, 260, 270, 260, 90, -150)]]],
  И: [
    660,
    [
      [
        [0, EM],
        [0, 0],
        [660, EM],
        [660, 0],
      ],
    ],
  ],
  Й: [
    660,
    [
      [
        [0, EM],
        [0, 0],
        [660, EM],
        [660, 0],
      ],
      arc(330, 1260, 150, 200, 340),
    ],
  ],
  Л: [
    640,
    [
      [
        [0, 0],
        [90, 40],
        [230, EM],
        [640, EM],
        [640, 0],
      ],
    ],
  ],
  П: [
    660,
    [
      [
        [0, 0],
        [0, EM],
        [660, EM],
        [660, 0],
      ],
    ],
  ],
  У: [
    660,
    [
      [
        [0, EM],
        [340, 340],
      ],
      [
        [660, EM],
        [280, 150],
        [190, 40],
        [50, 0],
      ],
    ],
  ],
  Ф: [
    840,
    [
      [
        [420, EM],
        [420, 0],
      ],
      oval(420, 520, 420, 270),
    ],
  ],
  Ц: [
    780,
    [
      [
        [0, EM],
        [0, 0],
        [780, 0],
        [780, -200],
      ],
      [
        [650, EM],
        [650, 0],
      ],
    ],
  ],
  Ч: [
    600,
    [
      [
        [0, EM],
        [0, 660],
        [50, 530],
        [170, 460],
        [340, 460],
        [600, 560],
      ],
      [
        [600, EM],
        [600, 0],
      ],
    ],
  ],
  Ш: [
    880,
    [
      [
        [0, EM],
        [0, 0],
        [880, 0],
        [880, EM],
      ],
      [
        [440, EM],
        [440, 0],
      ],
    ],
  ],
  Щ: [
    1010,
    [
      [
        [0, EM],
        [0, 0],
        [1010, 0],
        [1010, -200],
      ],
      [
        [440, EM],
        [440, 0],
      ],
      [
        [880, EM],
        [880, 0],
      ],
    ],
  ],
  Ъ: [
    780,
    [
      [
        [0, EM],
        [180, EM],
        [180, 0],
      ],
      bowl(180),
    ],
  ],
  Ы: [
    860,
    [
      [
        [0, EM],
        [0, 0],
      ],
      bowl(0),
      [
        [860, EM],
        [860, 0],
      ],
    ],
  ],
  Ь: [
    600,
    [
      [
        [0, EM],
        [0, 0],
      ],
      bowl(0),
    ],
  ],
  Э: [
    660,
    [
      oval(300, 500, 360, 500, 145, -145),
      [
        [220, 500],
        [660, 500],
      ],
    ],
  ],
  Ю: [
    940,
    [
      [
        [0, 0],
        [0, EM],
      ],
      [
        [0, 500],
        [260, 500],
      ],
      oval(600, 500, 340, 500),
    ],
  ],
  Я: [
    620,
    [
      [[620, 0], [620, EM], [270, EM], ...arc(270, 740, 260, 90, 270), [620, 480]],
      [
        [290, 480],
        [0, 0],
      ],
    ],
  ],
}

/**
 * The keys are Cyrillic and the values Latin, though they look the same. The font must have all
 * these capitals, because their strokes are read again for the small letters.
 */
const latin = { А: 'A', В: 'B', Е: 'E', Ё: 'Ë', К: 'K', М: 'M', Н: 'H', О: 'O', Р: 'P', С: 'C', Т: 'T', Х: 'X' }
/**
 * Small letters with a Latin twin. The small "у" is here although its capital is drawn.
 */
const latinSmall = { а: 'a', е: 'e', ё: 'ë', о: 'o', р: 'p', с: 'c', у: 'y', х: 'x' }

/**
 * For a font whose Latin letters are given. `pens` says how far its strokes are repeated to the side.
 *
 * @param {Map<string, import('./strokes.mjs').StrokeGlyph>} letters
 */
export function cyrillicLetters(letters, pens = [0]) {
  const left = Math.min(
    ...letters
      .get('H')
      .strokes.flat()
      .map(([x]) => x),
  )
  // Serifs reach into the room that other letters leave free.
  const side = Math.max(left, LEAST_SIDE)
  // Repeats the strokes for each pen and widens the advance by the last, which must therefore be
  // the largest. A width of 600 with 130 at the sides and pens 0 and 48 gives 600 + 260 + 48 =
  // 908.
  const drawn = (width, strokes) => ({
    strokes: pens.flatMap((dx) => placed(strokes, 1, side + dx)),
    advance: width + 2 * side + pens.at(-1),
  })
  const made = new Map(Object.entries(latin).map(([own, like]) => [own, letters.get(like)]))
  for (const [own, [width, strokes]] of Object.entries(capitals)) made.set(own, drawn(width, strokes))
  // Goes over a copy, since a Map also visits entries that are added on the way, and the small
  // letters would be shrunk twice. Height and width shrink differently: an advance of 860 becomes
  // 670.8.
  for (const [capital, { strokes, advance }] of [...made])
    made.set(capital.toLowerCase(), { strokes: placed(strokes, NARROW, 0, 0, SMALL), advance: advance * NARROW })
  // Has to follow the shrinking, which has just made small capitals of these too. Letters like
  // "в", "к" and "т" are not listed and keep that form.
  for (const [own, like] of Object.entries(latinSmall)) made.set(own, letters.get(like))
  const flag = [
    [0, 330],
    [30, 600],
    [120, 800],
    [280, 900],
    [500, EM],
  ]
  made.set('б', drawn(520, [oval(260, 310, 260, 310), flag]))
  // The stem reaches from capital height to 333 below the base line, which a shrunken "Ф" would
  // not do.
  made.set(
    'ф',
    drawn(660, [
      oval(330, 333, 330, 333),
      [
        [330, EM],
        [330, -333],
      ],
    ]),
  )
  // The sign is an "N" with a small raised "o" and a bar below it. With advances of 900 and 600
  // and a side of 130, the bar runs from 965 to 1255 and the whole is 1320 wide.
  const [n, o] = ['N', 'o'].map((letter) => letters.get(letter))
  const raised = placed(o.strokes, 0.7, n.advance, 480)
  const bar = [
    [n.advance + side / 2, 330],
    [n.advance + o.advance * 0.7 - side / 2, 330],
  ]
  made.set('№', { strokes: [...n.strokes, ...raised, bar], advance: n.advance + o.advance * 0.7 })
  return made
}
