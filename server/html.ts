/** Text that is HTML already. */
export class Html {
  constructor(readonly text: string) {}
}

type Value = string | number | Html | Html[] | undefined

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

function write(value: Value): string {
  if (value instanceof Html) return value.text
  if (Array.isArray(value)) return value.map(write).join('')
  return String(value ?? '').replace(/[&<>"']/g, (sign) => entities[sign])
}

export const html = (parts: TemplateStringsArray, ...values: Value[]): Html =>
  new Html(parts.map((part, i) => part + write(values[i])).join(''))

/** In the colours of the program, which come with its pages. */
const style = new Html(`
  html { background: var(--frame); color: var(--text); font: 12px/1.5 Avenir, Helvetica, Arial, sans-serif }
  body { max-width: 44rem; margin: 3rem auto; padding: 0 12px 12px; border: 1px solid var(--line); border-radius: 6px;
    background: var(--panel) }
  header { margin: 0 -12px 12px; padding: 6px 12px; border-bottom: 1px solid var(--line); color: var(--faint); font-weight: 700 }
  h1 { margin: 0 0 12px; font-size: 13px }
  a { color: var(--accent); text-decoration: none }
  a:hover { text-decoration: underline }
  table { width: 100%; border-collapse: collapse; margin: 12px 0 }
  td { padding: 4px 0; border-top: 1px solid var(--line); vertical-align: top }
  tr:hover td { background: var(--hover) }
  summary { color: var(--faint); cursor: pointer }
  details form { margin: 8px 0 }
  td.picture { width: 104px; padding-right: 12px }
  td.picture img { display: block; width: 92px; height: 64px; border: 1px solid var(--line); background: white;
    object-fit: contain }
  input.address { width: 100% }
  td.picture + td { text-align: left; color: inherit; white-space: normal }
  td + td { text-align: right; color: var(--faint); white-space: nowrap }
  form { display: flex; gap: 8px; flex-wrap: wrap }
  form.upright { flex-direction: column; max-width: 20rem }
  label { display: grid; gap: 4px; color: var(--faint) }
  input, select, button { box-sizing: border-box; height: 24px; padding: 0 8px; border: 1px solid var(--edge);
    border-radius: 4px; background: var(--field); color: var(--text); font: inherit }
  input[type=checkbox] { height: auto; accent-color: var(--accent) }
  input[type=file] { height: auto; padding: 2px 8px }
  input:focus-visible, select:focus-visible { border-color: var(--accent); outline: 1px solid var(--accent) }
  input { flex: 1 }
  button { border-color: var(--accent); background: var(--accent); color: var(--on-accent); cursor: pointer }
  .error { color: var(--danger) }
  .aside { color: var(--faint) }
  @media (pointer: coarse) { input, select, button { height: 36px } td { padding: 8px 0 } }
`)

export const page = (title: string, content: Html, language = 'en'): string =>
  html`<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} – Velmora CAD</title>
<link rel="icon" href="data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 16 16'%3E%3Cpath d='M2 2l6 12 6-12' fill='none' stroke='%235b93d6' stroke-width='2.5'/%3E%3C/svg%3E">
<link rel="stylesheet" href="/theme.css">
<script src="/theme.js"></script>
<style>${style}</style>
<header>Velmora CAD</header>
<h1>${title}</h1>
${content}
</html>
`.text
