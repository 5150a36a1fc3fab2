/*
 * Searches the commands that match the typed text, shows them in a list box at the input field and
 * starts the one that is taken. Typing and the Enter key schedule a search, whose result is shared
 * by the box and the choice by index. Each choice is reported to the hot key setting, and starting
 * a command asks that setting for the entry again. A change of the active command closes the list.
 */
import { Disposers } from '#common/disposers.ts'
import type { EventManager } from '#common/events.ts'
import { MOUSE_KEY } from '#common/page/page.ts'
import type { EditorHost } from '#commands/framework/host.ts'
import type { InputPort } from '#commands/framework/input/inputPort.ts'
import { codesOf, type HotKeyEntry, type HotKeySetting } from '#commands/input/hotKeySetting.ts'
import type { TextField } from '../input/textField.ts'
import { HotKeyListBox } from './hotKeyListBox.ts'
import { isBegunBy, isNamedBy, search, updateHotKeyList } from '#commands/input/hotKeySearch.ts'

const MAX_SHOWN = 8
const MAX_RECENT = 20

export interface SuggestionHost extends Pick<EditorHost, 'drawingView' | 'activeCmd'> {
  readonly hotKeySetting: HotKeySetting
  readonly inputViewController: InputPort & { readonly enabled: boolean; readonly field: TextField }
  readonly events: { activeCmdChanged: EventManager<[spec: { cmd: string } | undefined]> }
}

/** Offers commands while the user types, and starts the chosen one. */
export class HotKeySuggestions {
  private readonly box: HotKeyListBox
  /**
   * Index i here is row i of the box, so both have to be filled from the same result.
   */
  private searchResult: HotKeyEntry[] = []
  private timer?: ReturnType<typeof setTimeout>
  /** The field that shows capitals. */
  private capital?: HTMLElement
  private readonly ends = new Disposers()

  constructor(private readonly editor: SuggestionHost) {
    const { drawingView: view, events, inputViewController: input } = editor
    this.box = new HotKeyListBox(view.canvasElement, (index) => {
      this.choose(index)
      this.handle()
    })
    editor.hotKeySetting.complete = (text) => this.named(text)
    // Enter may come before the list does.
    editor.hotKeySetting.isBegun = (text) => this.offered(text).some((entry) => isBegunBy(entry, text))
    this.ends.addAll([
      view.pageEvents.onKeyDown.addEventListener((event) => this.processKeyInput(event)),
      input.events.onTyped.addEventListener(() => this.scheduleSearch()),
      view.events.onMouseDown.addEventListener((event) => {
        // The right button starts what was typed.
        if (event.button !== MOUSE_KEY.right) this.resetSearch()
      }),
      events.activeCmdChanged.addEventListener((spec) => {
        // The list closes on each change, but only a change to a command counts as a use of it.
        this.resetSearch()
        if (spec) this.noteUsed(spec.cmd)
      }),
    ])
  }

  processKeyInput(event: KeyboardEvent): void {
    const { hotKeySetting, inputViewController: input, activeCmd } = this.editor
    if (activeCmd || !hotKeySetting.canProcessKeyInput || !input.enabled) return
    const { key } = event
    const isArrow = key === 'ArrowUp' || key === 'ArrowDown'
    if (key === 'Escape') this.resetSearch()
    else if (isArrow && this.searchResult.length) {
      // Keeps the browser from its own use of the arrow, such as moving the caret in the text
      // field.
      event.preventDefault()
      if (key === 'ArrowUp') this.box.moveSelectionUp()
      else this.box.moveSelectionDown()
      // The box has already moved its mark; this brings the hot key setting in line with it.
      this.choose(this.box.selected)
    } else if (key === 'Enter' || key === ' ') this.scheduleSearch(true)
  }

  /**
   * Once the keys have settled; a command that has just started has taken the text away. After half a name, Enter marks
   * the first one of the list, and the next Enter takes it: nothing starts that nobody has read.
   */
  private scheduleSearch(isEntered = false): void {
    // Of several keys in a row only the last leads to a search, and its isEntered counts. The
    // timer has no delay, but it still fires after the current event, when the field holds the new
    // text.
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.searchTyped(isEntered))
  }

  private offered(text: string): HotKeyEntry[] {
    const { hotKeySetting } = this.editor
    // The cut comes last, so that updateHotKeyList sees all matches and not just the first eight.
    return updateHotKeyList(hotKeySetting, search(hotKeySetting.list, text), text).slice(0, MAX_SHOWN)
  }

  /** By the name that macros and the help use. */
  private named(text: string): HotKeyEntry | undefined {
    // Only the command name is put in capitals here, so the text has to arrive in capitals: "LINE"
    // finds a command called Line, "line" does not.
    const isNamed = ({ commandName, disabled }: HotKeyEntry) => !disabled && commandName?.toUpperCase() === text
    return this.editor.hotKeySetting.list.find(isNamed)
  }

  private searchTyped(isEntered: boolean): void {
    const { inputViewController: input, activeCmd } = this.editor
    const text = activeCmd ? '' : input.acquireString()
    const found = this.offered(text)
    if (!found.length) {
      this.resetSearch()
      return
    }
    const typed = text.toUpperCase()
    const { defaultKeyFullName } = found[0]
    // With a code "CO" on the first entry, typing "c" gives "C" and turns the capitals on. An
    // entry that was found by some other part of its name leaves them off.
    this.capitalize([defaultKeyFullName, ...codesOf(found[0])].some((code) => code.startsWith(typed)))
    // Has to be set before choose runs, which reads the entry from here by its index.
    this.searchResult = found
    const shown = found.map((entry) => ({
      code: codesOf(entry)[0] ?? entry.defaultKeyFullName,
      name: entry.displayName,
    }))
    this.box.populateHotKeyList(shown, input.field.el)
    // An index of -1 marks nothing: there is no entry at that place, so the setting gets the typed
    // text with undefined.
    this.choose(isEntered || isNamedBy(found[0], text) ? 0 : -1)
  }

  /** Short names stand in capitals. What was typed stays as it is: it may become something else. */
  private capitalize(isShortName: boolean): void {
    // The class comes off the element that got it, even if the input has another field by now.
    this.capital?.classList.remove('capitals')
    this.capital = isShortName ? this.editor.inputViewController.field.el : undefined
    this.capital?.classList.add('capitals')
  }

  private choose(index: number): void {
    this.box.select(index)
    const { hotKeySetting, inputViewController: input } = this.editor
    hotKeySetting.choose(input.acquireString(), this.searchResult[index])
  }

  resetSearch(): void {
    // Comes before the early return: a search that is still pending would otherwise open the list
    // after the reset.
    clearTimeout(this.timer)
    this.capitalize(false)
    if (!this.searchResult.length) return
    this.searchResult = []
    this.box.hideEl()
    this.editor.hotKeySetting.choose('')
  }

  /** Runs the chosen entry. */
  handle(): void {
    const { hotKeySetting, inputViewController: input } = this.editor
    const text = input.acquireString()
    if (!text) return
    const entry = hotKeySetting.find(text)
    input.hideDynamicInput()
    if (!entry) return
    // The entry is looked up before this, because the reset takes the choice back from the
    // setting. It starts last, when the list is closed and the field is empty.
    this.resetSearch()
    input.clearAcquireInput()
    input.unlock()
    entry.handle()
  }

  private noteUsed(commandName: string): void {
    const { hotKeySetting } = this.editor
    const code = hotKeySetting.list.find((entry) => entry.commandName === commandName)?.defaultKey[0]
    if (!code) return
    // Taking the code out first keeps it from standing there twice: after A, B, C, using B gives
    // B, A, C. A 21st code pushes out the oldest.
    const earlier = hotKeySetting.historyCmdKeys.filter((other) => other !== code)
    hotKeySetting.historyCmdKeys = [code, ...earlier].slice(0, MAX_RECENT)
  }

  destroy(): void {
    // Needs the box, which it may have to hide, so it runs before the box is destroyed.
    this.resetSearch()
    this.ends.clear()
    this.box.destroy()
  }
}
