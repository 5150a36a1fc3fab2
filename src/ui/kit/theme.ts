import { theme, type ThemeConfig } from 'antd'

/** Quiet colours: draughtsmen sit before them all day, and the drawing shall be the brightest thing on the screen. */
export const colors = {
  canvas: '#212830',
  frame: '#1a1f26',
  raised: '#252c35',
  line: '#323b46',
  text: '#c5cdd6',
  faint: '#8491a0',
  accent: '#5b93d6',
} as const

export const editorTheme: ThemeConfig = {
  algorithm: [theme.darkAlgorithm, theme.compactAlgorithm],
  token: {
    colorPrimary: colors.accent,
    colorBgBase: colors.frame,
    colorBgElevated: colors.raised,
    colorBgContainer: colors.raised,
    colorBorder: colors.line,
    colorTextBase: colors.text,
    borderRadius: 4,
    // The compact form takes the next smaller size.
    fontSize: 16,
    fontFamily: 'system-ui, sans-serif',
  },
}
