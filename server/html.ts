/** Text that is HTML already. */
export class Html {
  /**
   * Whatever is given here goes into a page as it stands, because write passes it on without
   * escaping. Wrap fixed markup, as style and behaviour do, or text that has been escaped before.
   * A name or title that somebody typed belongs as a plain string into an html template, which
   * escapes it.
   */
  constructor(readonly text: string) {}
}

/**
 * What may stand between the parts of a template. Undefined writes nothing, which is how page
 * leaves out a part by a condition. Booleans are kept out because false would appear as a word:
 * "frame && html" works since frame is an object or undefined. A list holds finished Html, so
 * strings have to go through a template first.
 */
type Value = string | number | Html | Html[] | undefined

/**
 * These are the same five signs as in the pattern of write, and the two must change together: a
 * sign without an entry here would come out as the word "undefined". Both quotes are among them
 * because values also stand inside attributes, such as the href of a tab, which a quote would end.
 */
const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/**
 * Turns one value into text for the page. The order of the cases matters: String would make
 * "[object Object]" of an Html, and of a list the same with commas between, so both are dealt with
 * before it.
 */
function write(value: Value): string {
  // Its values were escaped when it was built. Doing it again would turn "&amp;" into "&amp;amp;"
  // and show tags as text.
  if (value instanceof Html) return value.text
  // An empty list writes nothing. The items are joined without a sign between them, so space that
  // is wanted there has to be in their own markup.
  if (Array.isArray(value)) return value.map(write).join('')
  // Just undefined and null become empty; the number 0 is written as "0". One pass over the text
  // replaces all signs, so the "&" of a new entity is not met again: 'a<b & c' becomes 'a&lt;b
  // &amp; c'. This suits text and quoted attributes. Inside a script or style element browsers do
  // not decode entities, which is why page puts ready Html there.
  return String(value ?? '').replace(/[&<>"']/g, (sign) => entities[sign])
}

/**
 * A tag for template strings that escapes the values and leaves the written parts alone. There is
 * one part more than there are values, so the last part meets undefined, which write turns into
 * nothing. For html`<b>${'A&B'}</b>` the parts are "<b>" and "</b>": the first gives "<b>A&amp;B",
 * the second "</b>". As the result is an Html again, templates can stand inside one another
 * without being escaped twice; page takes the text out at the very end.
 */
export const html = (parts: TemplateStringsArray, ...values: Value[]): Html =>
  new Html(parts.map((part, i) => part + write(values[i])).join(''))

/** One path in a square of 24. */
export const icon = (path: string, size = 16): Html =>
  html`<svg viewBox="0 0 24 24" width="${size}" height="${size}" aria-hidden="true"><path d="${path}"/></svg>`

/** Milliseconds in which a form is sent once. */
const SENDING = 5000

/** In the colours of the program, which come with its pages. */
const style = new Html(`
  * { box-sizing: border-box }
  html { background: var(--panel); color: var(--text); font: 12px/1.5 Avenir, Helvetica, Arial, sans-serif;
    font-variant-numeric: tabular-nums }
  body { margin: 0 }
  header { position: sticky; top: 0; z-index: 2; display: flex; align-items: center; gap: 0 24px; min-height: 32px;
    padding: 0 12px; border-bottom: 1px solid var(--line); background: var(--frame) }
  header > b { display: flex; align-items: center; gap: 8px }
  header > b svg { color: var(--accent) }
  nav { display: flex; align-self: stretch; flex: 1 }
  nav a { display: flex; align-items: center; padding: 2px 8px 0; border-bottom: 2px solid transparent; color: inherit }
  nav a:hover { background: var(--hover); text-decoration: none }
  nav a[aria-current] { border-color: var(--accent); font-weight: 700 }
  main { max-width: 1156px; margin: 0 auto; padding: 12px }
  html:has(.door) { background: var(--frame) }
  .door main { max-width: 44rem; margin: 3rem auto; border: 1px solid var(--line); border-radius: 6px;
    background: var(--panel) }
  h1 { margin: 8px 0 12px; font-size: 13px }
  h2 { margin: 24px 0 12px; font-size: 12px }
  a { color: var(--accent); text-decoration: none }
  a:hover { text-decoration: underline }
  svg { fill: none; stroke: currentColor; stroke-width: 1.75; stroke-linecap: round; stroke-linejoin: round }
  table { width: 100%; border-collapse: collapse; margin: 12px 0 }
  td { padding: 4px 0; border-top: 1px solid var(--line) }
  td + td { text-align: right; color: var(--faint); white-space: nowrap }
  tr:hover td { background: var(--hover) }
  form { display: flex; gap: 8px; flex-wrap: wrap }
  form.upright { flex-direction: column; flex-wrap: nowrap; max-width: 20rem }
  label { display: grid; gap: 4px; color: var(--faint) }
  input, select, button { height: 24px; padding: 0 8px; border: 1px solid var(--edge); border-radius: 4px;
    background: var(--field); color: var(--text); font: inherit }
  input[type=checkbox] { height: auto; vertical-align: middle; accent-color: var(--accent) }
  input[type=file] { height: auto; padding: 2px 8px }
  input.address { width: 100% }
  :focus-visible { border-color: var(--accent); outline: 1px solid var(--accent) }
  button { border-color: var(--accent); background: var(--accent); color: var(--on-accent); cursor: pointer }
  .error { color: var(--danger) }
  .aside { color: var(--faint) }

  .cards { display: grid; grid-template-columns: repeat(auto-fill, minmax(208px, 1fr)); gap: 16px; margin: 0; padding: 0;
    list-style: none }
  .card { position: relative; min-width: 0; container-type: inline-size }
  .card:has([open]) { z-index: 1 }
  .card a { display: block; color: inherit }
  .card a:hover { text-decoration: none }
  .card a:focus-visible { outline: 0 }
  .card b, .card .aside { display: block; margin: 4px 28px 0 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap }
  .card b { margin-top: 6px }
  .picture { display: grid; aspect-ratio: 22 / 15; overflow: hidden; border: 1px solid var(--line); border-radius: 6px;
    background: var(--canvas) }
  .picture img { width: 100%; height: 100%; min-height: 0; object-fit: contain }
  .picture > svg { place-self: center }
  a .picture { color: var(--edge) }
  a .picture > * { grid-area: 1 / 1 }
  a:hover .picture, a:focus-visible .picture { border-color: var(--accent); box-shadow: 0 0 0 1px var(--accent) }

  .new .picture { position: relative; place-items: center; border: 1px dashed var(--edge); background: none;
    color: var(--accent); cursor: pointer }
  .new form { display: block }
  .new .picture:hover { border-color: var(--accent); background: var(--hover) }
  .new span { position: absolute; inset: 0; display: grid; align-content: center; grid-template-columns: minmax(0, 1fr);
    gap: 8px; padding: 12px; opacity: 0 }
  .new button { visibility: hidden }
  .new form:focus-within span, .new form:has(input:valid) span { opacity: 1 }
  .new form:focus-within button, .new form:has(input:valid) button { visibility: visible }
  .new form:focus-within svg, .new form:has(input:valid) svg { visibility: hidden }

  summary { cursor: pointer; list-style: none }
  summary::-webkit-details-marker { display: none }
  details { position: relative }
  summary:hover, details[open] summary { background: var(--hover) }
  .menu summary { display: flex; align-items: center; height: 31px; padding: 0 8px; white-space: nowrap }
  .menu + .menu { margin-left: -16px }
  details > :not(summary) { position: absolute; z-index: 1; right: 0; top: 100%; width: max-content; min-width: 168px;
    max-width: 80vw; padding: 12px; border: 1px solid var(--line); border-radius: 6px; background: var(--panel);
    box-shadow: var(--shadow) }
  details p { margin: 0 0 8px }
  .share summary { display: grid; place-items: center; width: 24px; height: 24px; border-radius: 4px }
  .share ul { margin: 0 -12px 12px; padding: 0 12px 8px; border-bottom: 1px solid var(--line); list-style: none;
    color: var(--faint); line-height: 24px }
  /* Below the picture, however long the lines there are. */
  .card .share { position: absolute; right: 0; top: calc(100cqi * 15 / 22) }
  td .share { display: inline-block; vertical-align: middle; color: var(--text); text-align: left }
  @media (hover: hover) {
    .share:not([open]) summary { opacity: 0 }
    .card:hover .share summary, tr:hover .share summary, .share summary:focus-visible { opacity: 1 }
  }
  @media (pointer: coarse) {
    input, select, button { height: 36px }
    td { padding: 8px 0 }
    .share summary { width: 36px; height: 36px }
    .card b, .card .aside { margin-right: 40px }
  }
  @media (max-width: 560px) {
    header { flex-wrap: wrap }
    nav { order: 1; flex-basis: 100%; height: 32px }
    .cards { grid-template-columns: repeat(auto-fill, minmax(152px, 1fr)) }
    .card .aside { white-space: normal }
  }
`)

/**
 * HTML opens a menu and closes it, but not when one turns to something else; and it sends a form again for each further
 * click until the answer is there.
 */
const behaviour = new Html(`
  const close = (but) => { for (const one of document.querySelectorAll('details[open]')) if (!one.contains(but)) one.open = false }
  addEventListener('pointerdown', ({ target }) => close(target))
  addEventListener('keydown', ({ key }) => { if (key === 'Escape') close() })
  addEventListener('click', (event) => {
    const menu = event.target.closest('summary')?.parentElement
    if (!menu || menu.open) return
    // What is typed next belongs to it at once.
    event.preventDefault()
    menu.open = true
    menu.querySelector('input:not([type=hidden])')?.focus()
  })
  let sent
  const forget = () => { sent = undefined }
  addEventListener('submit', (event) => {
    if (event.target.method !== 'post') return
    if (event.target === sent) event.preventDefault()
    sent = event.target
    // Somebody may have stopped it.
    setTimeout(forget, ${SENDING})
  })
  addEventListener('pageshow', forget)
`)

/** A place among the lists: their tabs stand in the header, and at its right end what concerns accounts. */
export interface Frame {
  /**
   * Links in the order of the list. The address and name are plain strings and are escaped by
   * page. isCurrent sets aria-current, on which the style hangs the coloured line and the bold
   * type, so readers of the screen and of the markup learn the same. Nothing here checks that
   * exactly one tab is current; the caller sees to that.
   */
  tabs: { address: string; name: string; isCurrent: boolean }[]
  /**
   * Written behind the nav without escaping, so it has to be built with html. The nav takes up the
   * free width and thereby pushes it to the right. Menus in it should be details elements with a
   * summary, since the script of the page opens and closes those. With a frame, page writes no h1,
   * so a heading has to come with the content.
   */
  tools: Html
}

/** Without a frame it is a page on the way in. */
export const page = (title: string, content: Html, language = 'en', frame?: Frame): string =>
  html`<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} – Velmora CAD</title>
<link rel="icon" href="data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 16 16'%3E%3Cpath d='M2 2l6 12 6-12' fill='none' stroke='%235b93d6' stroke-width='2.5'/%3E%3C/svg%3E">
<link rel="stylesheet" href="/theme.css">
<script src="/theme.js"></script>
<style>${style}</style>
<script>${behaviour}</script>
<body${frame ? undefined : new Html(' class="door"')}>
<header><b>${icon('M3 4.5 12 20 21 4.5M8 4.5l4 7 4-7', 20)} Velmora CAD</b>
${
  frame &&
  html`<nav>${frame.tabs.map(
    ({ address, name, isCurrent }) =>
      html`<a href="${address}"${isCurrent ? new Html(' aria-current="page"') : undefined}>${name}</a>`,
  )}</nav>${frame.tools}`
}</header>
<main>
${frame ? undefined : html`<h1>${title}</h1>`}
${content}
</main>
</html>
`.text
