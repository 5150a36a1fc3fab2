import { BaseWidget } from './baseWidget.ts'

/** The place of the view cube in the upper right corner. */
export class ViewCubeWidget extends BaseWidget {
  protected createElement(page: Document): HTMLElement {
    const el = page.createElement('div')
    el.id = 'viewcube'
    const [top, right] = /\biPad\b/.test(navigator.userAgent) ? ['10%', '6%'] : ['3%', '4%']
    Object.assign(el.style, { position: 'absolute', top, right, zIndex: '10' })
    return el
  }

  protected override attach(el: HTMLElement): void {
    this.anchor.after(el)
  }
}
