import type { Point } from '#geometry/base/types.ts'
import { BaseWidget } from './baseWidget.ts'

/** What a text may consist of. Names of layers, blocks and people stand in it, and others have written them. */
const allowed = new Set('B STRONG I EM U SPAN DIV P BR UL OL LI TABLE THEAD TBODY TR TH TD'.split(' '))
const dropped = new Set(['SCRIPT', 'STYLE', 'TEMPLATE', 'IFRAME', 'OBJECT'])

/** A copy without attributes; elements that are not allowed leave their text. */
function safeCopy(source: Node, target: Node): void {
  for (const node of source.childNodes) {
    if (node.nodeType === 3) target.appendChild(new Text(node.textContent ?? ''))
    if (node.nodeType !== 1 || dropped.has(node.nodeName)) continue
    const into = allowed.has(node.nodeName) ? target.appendChild(document.createElement(node.nodeName)) : target
    safeCopy(node, into)
  }
}

/** Says more about what lies under the pointer. */
export class HoverInformationBox extends BaseWidget {
  protected createElement(page: Document): HTMLElement {
    const el = page.createElement('div')
    el.className = 'HoverInformationBox'
    el.hidden = true
    return el
  }

  updatePos({ x, y }: Point): void {
    Object.assign(this.el.style, { left: `${x}px`, top: `${y}px`, userSelect: 'none' })
  }

  setContent(html: string): void {
    const { el } = this
    el.replaceChildren()
    // A parsed page of its own loads and runs nothing.
    safeCopy(new DOMParser().parseFromString(html, 'text/html').body, el)
    el.hidden = !el.hasChildNodes()
  }
}
