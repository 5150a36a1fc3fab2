import { App, ConfigProvider, type ConfigProviderProps } from 'antd'
import en from 'antd/locale/en_US'
import ru from 'antd/locale/ru_RU'
import cn from 'antd/locale/zh_CN'
import tw from 'antd/locale/zh_TW'
import type { ReactNode } from 'react'
import { editorTheme } from './theme.ts'

interface PageLanguage {
  readonly language: string
}

const locales: Partial<Record<string, ConfigProviderProps['locale']>> = { en, ru, cn, tw }

/** The look of all components, and the language of the texts that they bring along. */
export const useWidgetKit = ({ language }: PageLanguage): ConfigProviderProps => ({
  theme: editorTheme,
  locale: locales[language],
})

/** Stands around everything that a page shows. */
export function WidgetKit({ intl, children }: { intl: PageLanguage; children: ReactNode }) {
  return (
    <ConfigProvider {...useWidgetKit(intl)}>
      <App component={false}>{children}</App>
    </ConfigProvider>
  )
}
