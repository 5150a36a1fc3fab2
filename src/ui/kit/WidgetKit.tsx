/*
 * Wraps a page in antd's ConfigProvider and, inside it, antd's App, so that messages and modals
 * opened through App.useApp get the same theme, locale and window styles. WidgetKit passes its
 * props on to WidgetTheme, which renders again when the theme's event brings another name.
 */
import { App, ConfigProvider, type ConfigProviderProps } from 'antd'
import en from 'antd/locale/en_US'
import ru from 'antd/locale/ru_RU'
import cn from 'antd/locale/zh_CN'
import tw from 'antd/locale/zh_TW'
import { type ReactNode, useEffect } from 'react'
import { leaveKeysToInputMethods } from './state/inputMethods.ts'
import { useEventValue } from './context.ts'
import './kit.css'
import type { PageTheme } from './theme.ts'
import { widgetTheme } from './widgetTheme.ts'

interface PageLanguage {
  readonly language: string
}

/**
 * A language without an entry, such as "de", gives undefined, and antd then keeps its default
 * texts, which are English.
 */
const locales: Partial<Record<string, ConfigProviderProps['locale']>> = { en, ru, cn, tw }

/** Windows have a title bar of their own with a line below. */
const modal: ConfigProviderProps['modal'] = {
  styles: {
    container: { padding: 0, border: '1px solid var(--line)' },
    header: { margin: 0, padding: '7px 12px', borderBottom: '1px solid var(--line)', background: 'none' },
    body: { padding: 12 },
    footer: { margin: 0, padding: '0 12px 12px' },
  },
}
const wave = { disabled: true }
/**
 * Otherwise antd puts a space between the characters of a button text that consists of two Chinese
 * ones.
 */
const button = { autoInsertSpace: false }

interface Props {
  intl: PageLanguage
  theme: PageTheme
  children: ReactNode
}

/** The look of all components, and the language of their own texts. */
export function WidgetTheme({ intl, theme, children }: Props) {
  const name = useEventValue(theme.changed, () => theme.name)
  return (
    <ConfigProvider theme={widgetTheme(name)} locale={locales[intl.language]} wave={wave} button={button} modal={modal}>
      {children}
    </ConfigProvider>
  )
}

/** Stands around everything that a page shows. */
export function WidgetKit(props: Props) {
  useEffect(() => leaveKeysToInputMethods(window), [])
  // With component={false} App adds no element of its own around the page.
  return (
    <WidgetTheme {...props}>
      <App component={false}>{props.children}</App>
    </WidgetTheme>
  )
}
