/*
 * Translates the colours of a theme into the settings that the antd widgets take. The algorithms
 * of antd first work out a full map of tokens, then the colours with a meaning are put back over
 * it, and single components get corrections. Results are kept per theme name, so callers share one
 * record and must not write to it.
 */
import { type ConfigProviderProps, theme } from 'antd'
import { type Colors, type ThemeName, themes } from './theme.ts'

type Tokens = NonNullable<ConfigProviderProps['theme']>
type Algorithm = Exclude<NonNullable<Tokens['algorithm']>, unknown[]>

/** The algorithms shift the colours that carry a meaning, and these have to keep their contrast. */
const withOwnColors =
  (colors: Colors): Algorithm =>
  (seed, derived) => {
    // `derived` is the map left by the algorithm before this one. Only when this one runs first
    // does it start from the default map.
    const map = derived ?? theme.defaultAlgorithm(seed)
    const own = { Primary: 'accent', Error: 'danger', Warning: 'warning', Success: 'success', Info: 'info' } as const
    // Each of the five names gives ten keys: eight states in its own colour and two backgrounds in
    // the colour of fields.
    const entries = Object.entries(own).flatMap(([name, key]) => [
      ...['', 'Hover', 'Active', 'Text', 'TextHover', 'TextActive', 'Border', 'BorderHover'].map(
        (state) => [`color${name}${state}`, colors[key]] as const,
      ),
      [`color${name}Bg`, colors.field] as const,
      [`color${name}BgHover`, colors.field] as const,
    ])
    // The own entries are spread last and so win: in light, `colorErrorHover` is #b32b23, just as
    // `colorError` is.
    return { ...map, ...Object.fromEntries(entries) }
  }

const known = new Map<ThemeName, Tokens>()

/** The look of the widgets in the colours of a theme: the same record each time, since a lot is worked out from it. */
export function widgetTheme(name: ThemeName): Tokens {
  const tokens = known.get(name) ?? makeTheme(name)
  known.set(name, tokens)
  return tokens
}

function makeTheme(name: ThemeName): Tokens {
  const colors = themes[name]
  const { accent, field, panel, line, edge, text, faint, hover, chosen, shadow } = colors
  // No offset and no blur, only a spread of 1px, so the shadow looks like a second border around
  // the field.
  const focus = `0 0 0 1px ${accent}`
  const bare = { colorBgContainer: 'transparent' }
  // The order of the algorithms matters. The first makes the map, the compact one reworks it, and
  // the own colours come last because a later algorithm could shift them again.
  return {
    algorithm: [
      name === 'dark' ? theme.darkAlgorithm : theme.defaultAlgorithm,
      theme.compactAlgorithm,
      withOwnColors(colors),
    ],
    token: {
      // The compact form takes the next smaller sizes: 12 and 24.
      fontSize: 14,
      controlHeight: 28,
      fontFamily: 'Avenir, Helvetica, Arial, sans-serif',
      borderRadius: 4,
      borderRadiusLG: 6,
      motion: false,
      colorBgContainer: field,
      colorBgElevated: panel,
      colorBorder: edge,
      colorBorderSecondary: line,
      colorSplit: line,
      colorText: text,
      colorTextSecondary: faint,
      colorTextDescription: faint,
      colorTextPlaceholder: faint,
      colorIcon: faint,
      colorTextLightSolid: colors['on-accent'],
      colorLink: accent,
      colorLinkHover: accent,
      colorLinkActive: accent,
      controlItemBgHover: hover,
      controlItemBgActive: chosen,
      boxShadow: shadow,
      boxShadowSecondary: shadow,
    },
    components: {
      Button: { defaultShadow: 'none', primaryShadow: 'none', dangerShadow: 'none' },
      Input: { activeShadow: focus },
      InputNumber: { activeShadow: focus },
      Select: { optionSelectedBg: chosen, optionActiveBg: hover },
      Table: { cellPaddingBlockSM: 2, cellPaddingInlineSM: 6, colorBgContainer: panel },
      Modal: { titleFontSize: 13, titleLineHeight: 1.4 },
      Tooltip: { colorBgSpotlight: field, colorTextLightSolid: text },
      Menu: { ...bare, itemBg: 'transparent', subMenuItemBg: 'transparent' },
      Tree: bare,
      Collapse: { ...bare, headerBg: 'transparent', contentBg: 'transparent' },
      Segmented: { trackBg: hover, itemHoverBg: chosen, itemSelectedBg: field },
      Slider: { trackBg: accent, trackHoverBg: accent, railBg: line, railHoverBg: line, handleColor: accent },
      Progress: { defaultColor: accent, remainingColor: line },
      Checkbox: { colorWhite: colors['on-accent'] },
    },
  }
}
