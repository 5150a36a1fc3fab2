/*
 * Gives the components of a shell page access to the one ShellClient that the context holds.
 * useTabs and useEnvironment read its fields and draw again when its changed event fires. Beside
 * them are a hook that turns the confirm dialog into a promise and the function that sets the
 * language of the page.
 */
import { createContext, useContext, useSyncExternalStore } from 'react'
import { convertLanguage, getSupportedLangFromBrowser, intlHelper } from '#common/program/messages.ts'
import type { Environment, TabList } from '#shell/protocol.ts'
import { useKit } from '#ui/kit/context.ts'
import type { ShellClient } from './shellClient.ts'

export const ShellContext = createContext<ShellClient | undefined>(undefined)

export function useShell(): ShellClient {
  const shell = useContext(ShellContext)
  if (!shell) throw new Error('This component belongs inside a page of the desktop program')
  return shell
}

const subscribeTo = (shell: ShellClient) => (changed: () => void) => shell.changed.addEventListener(changed)

export function useTabs(): TabList {
  const shell = useShell()
  // React compares snapshots by identity. This works because ShellClient replaces the whole list
  // when a notice comes; a list changed in place would not be drawn again.
  return useSyncExternalStore(subscribeTo(shell), () => shell.tabs)
}

/** There before the page shows anything. */
export function useEnvironment(): Environment {
  const shell = useShell()
  // The cast holds because the page is first rendered after start() has filled in the environment.
  return useSyncExternalStore(subscribeTo(shell), () => shell.environment) as Environment
}

interface Question {
  title?: string
  message: string
  /** Message identifiers. */
  confirmButtonText?: string
  cancelButtonText?: string
}

/** Asks the user whether he is sure. */
export function useQuestion(): (question: Question) => Promise<boolean> {
  const { dialogs } = useKit()
  return (question) =>
    new Promise((resolve) => {
      dialogs.showDialog('confirm-dialog', { ...question, width: 380 }, (event, answer) => {
        // Other events leave the promise open. Closing with any answer but "confirm" gives false,
        // so dismissing the dialog counts as a no.
        if (event === 'closed') resolve(answer === 'confirm')
      })
    })
}

/** Without a choice it is the browser's. */
export function speak(chosen = ''): void {
  const language = chosen || getSupportedLangFromBrowser()
  document.documentElement.lang = convertLanguage(language)
  intlHelper.changeLanguage(language)
}
