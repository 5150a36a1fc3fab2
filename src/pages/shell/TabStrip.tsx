/*
 * Draws the bar at the top of a shell page: a home button, one tab for each entry of the tab list,
 * and the main menu. The list and the current tab come from useTabs, so the strip keeps no state
 * of its own. A click only sends a request through shell.ask; the strip changes when a new list
 * arrives from the main process. Whether the menu is open is held by the caller.
 */
import { CloseOutlined, HomeOutlined, MenuOutlined } from '@ant-design/icons'
import { Dropdown, type MenuProps } from 'antd'
import { useText } from '#ui/kit/context.ts'
import { useShell, useTabs } from './context.ts'

/** Pages end their titles with the name of the program. */
const withoutProgram = (title: string) => title.replace(/ – Velmora CAD$/, '')

interface TabStripProps {
  menu: MenuProps['items']
  /**
   * The Dropdown is controlled: it opens and closes only when the caller passes the new value back
   * after setIsMenuOpen.
   */
  isMenuOpen: boolean
  setIsMenuOpen(isOpen: boolean): void
}

export function TabStrip({ menu, isMenuOpen, setIsMenuOpen }: TabStripProps) {
  const text = useText()
  const shell = useShell()
  const { tabs, currentTabId } = useTabs()
  return (
    <header className="shell-strip">
      <button
        type="button"
        className="shell-home"
        aria-label={text('shell.home')}
        title={text('shell.home')}
        aria-pressed={currentTabId === -1}
        onClick={() => shell.ask('focusHome')}
      >
        <HomeOutlined aria-hidden />
      </button>
      <div role="tablist" aria-label={text('shell.tabs')}>
        {tabs.map(({ id, title, showClose }) => {
          // "Bracket – Velmora CAD" becomes "Bracket". A title that is empty after the cut gets
          // the general text, so that the tab and its close button still have a name.
          const name = withoutProgram(title) || text('shell.online')
          // For the other tabs data-current becomes undefined, which leaves the attribute out.
          // React would write false as data-current="false", and a style that asks only whether
          // the attribute exists would match it.
          return (
            <div key={id} className="shell-tab" data-current={id === currentTabId || undefined}>
              <button
                type="button"
                role="tab"
                title={name}
                aria-selected={id === currentTabId}
                onClick={() => shell.ask('focusTab', id)}
                onAuxClick={({ button }) => button === 1 && showClose && shell.ask('closeTab', id)}
              >
                {name}
              </button>
              {showClose && (
                <button
                  type="button"
                  className="shell-close"
                  aria-label={`${text('shell.closeTab')}: ${name}`}
                  onClick={() => shell.ask('closeTab', id)}
                >
                  <CloseOutlined aria-hidden />
                </button>
              )}
            </div>
          )
        })}
      </div>
      <Dropdown menu={{ items: menu }} trigger={['click']} open={isMenuOpen} onOpenChange={setIsMenuOpen}>
        <button type="button" aria-label={text('shell.menu')} title={text('shell.menu')}>
          <MenuOutlined aria-hidden />
        </button>
      </Dropdown>
    </header>
  )
}
