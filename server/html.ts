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

const style = new Html(`
  :root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif }
  body { max-width: 44rem; margin: 3rem auto; padding: 0 1.5rem }
  header { color: #888; font-size: .875rem; font-weight: 600 }
  h1 { margin: .4rem 0 1.2rem; font-size: 1.4rem; font-weight: 600 }
  a { color: #1668dc; text-decoration: none }
  a:hover { text-decoration: underline }
  table { width: 100%; border-collapse: collapse; margin: 1.5rem 0 }
  td { padding: .6rem 0; border-top: 1px solid #8884; vertical-align: top }
  summary { color: #888; font-size: .875rem; cursor: pointer }
  details form { margin: .6rem 0 }
  td + td { text-align: right; color: #888; white-space: nowrap }
  form { display: flex; gap: .6rem; flex-wrap: wrap }
  form.upright { flex-direction: column; max-width: 20rem }
  label { display: grid; gap: .2rem }
  input, select, button { font: inherit; padding: .45rem .7rem; border: 1px solid #8888; border-radius: 6px }
  input { flex: 1 }
  button { background: #1668dc; border-color: #1668dc; color: #fff; cursor: pointer }
  .error { color: #d4380d }
  .aside { color: #888; font-size: .875rem }
`)

export const page = (title: string, content: Html, language = 'en'): string =>
  html`<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} – Velmora CAD</title>
<link rel="icon" href="data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 16 16'%3E%3Cpath d='M2 2l6 12 6-12' fill='none' stroke='%235b93d6' stroke-width='2.5'/%3E%3C/svg%3E">
<style>${style}</style>
<header>Velmora CAD</header>
<h1>${title}</h1>
${content}
</html>
`.text
