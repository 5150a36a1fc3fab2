/*
 * Builds the HTML for the list of drawings and for the account menu in the header. `drawingCards`
 * makes one date formatter for the page, turns each card into a list item and puts it with the own
 * drawings or the samples, keeping the order in which the cards came. The heading for samples
 * appears only when there are some. A sample shows its translated title and description in place
 * of the date and the people it is shared with.
 */
import { editorAddress } from '#common/protocol/endpoints.ts'
import type { User } from './accounts.ts'
import type { Card } from './cards.ts'
import { allSamples } from './gathered.ts'
import { type Html, html, icon } from './html.ts'
import type { PageLanguage, PageTexts } from './pageTexts.ts'
import { samplePicture } from './sample/sample.ts'
import { sharing } from './sharing.ts'
import { inSlices } from './slices.ts'

const SHEET = 'M5 3h9l5 5v13H5zM14 3v5h5'
const DAY = 24 * 3600_000

/** "Today, 09:12", "28 Dec", or with its year where that is another one. */
export function whenIn(tag: string, now = new Date()): (time: string) => string {
  // Plain 'en' would give the American order, "Dec 28", and a clock with AM and PM.
  const locale = tag === 'en' ? 'en-GB' : tag
  const clock = new Intl.DateTimeFormat(locale, { timeStyle: 'short' })
  const near = new Intl.RelativeTimeFormat(locale, { numeric: 'auto' })
  const day = new Intl.DateTimeFormat(locale, { day: 'numeric', month: 'short' })
  const dayOfYear = new Intl.DateTimeFormat(locale, { day: 'numeric', month: 'short', year: 'numeric' })
  // Works on a copy, since setHours changes the date it is called on.
  const midnight = (date: Date) => new Date(date).setHours(0, 0, 0, 0)
  return (time) => {
    const date = new Date(time)
    // Midnights are compared, not times: 23:50 seen at 00:10 is yesterday, though only 20 minutes
    // ago. Days on which the clocks change have 23 or 25 hours, and rounding makes both a whole
    // day.
    const days = Math.round((midnight(date) - midnight(now)) / DAY)
    if (days === 0 || days === -1) {
      // With `numeric: 'auto'` 0 and -1 become words such as "today" and "yesterday"; they come in
      // small letters, hence the capital below.
      const named = near.format(days, 'day')
      return `${named[0].toLocaleUpperCase(locale)}${named.slice(1)}, ${clock.format(date)}`
    }
    // Dates after today end up here too.
    return (date.getFullYear() === now.getFullYear() ? day : dayOfYear).format(date)
  }
}

/** What a sample is called and shows; whoever gave it another name sees that. */
function shownSample({ name, sample }: Card, key: PageLanguage['key']): { name: string; about: string } {
  // A key that is not among the samples leaves the card its own name and no description, and
  // `card` then shows the date instead.
  const known = allSamples.find((one) => one.key === sample)
  const [title, about] = known?.shown[key] ?? [name, '']
  return { name: known?.name === name ? title : name, about }
}

function card(one: Card, { texts, key, tag }: PageLanguage, when: (time: string) => string): Html {
  const { id, from, members, changed, sample } = one
  // A picture of the card's own goes before the one that comes with the sample.
  const picture = one.picture ?? (sample ? samplePicture(sample) : undefined)
  const shown = sample === undefined ? undefined : shownSample(one, key)
  const name = shown?.name ?? one.name
  // A drawing from somebody else names that person; an own one tells how many share it, or
  // nothing. The name is given as a function because `replace` would read signs like $& in a plain
  // string as a pattern.
  const others = from
    ? texts.from.replace('{name}', () => from)
    : members.length
      ? texts.sharedWith.replace('{count}', new Intl.NumberFormat(tag).format(members.length))
      : undefined
  const time = html`<time datetime="${changed}">${when(changed)}</time>`
  return html`
<li class="card"><a href="${editorAddress(id)}"><span class="picture dark">${
    !picture || one.isPictureComing ? icon(SHEET, 24) : undefined
  }${picture && html`<img src="/${picture}" alt="" loading="lazy">`}</span><b title="${name}">${name}</b></a>
<p class="aside">${shown?.about || html`${time}${others && ` · ${others}`}`}</p>
${from === undefined ? sharing(id, members, texts) : undefined}`
}

/** Pictures first: people look for a plan, not for a name. */
export async function drawingCards(cards: readonly Card[], language: PageLanguage): Promise<Html> {
  const { texts, tag } = language
  const when = whenIn(tag)
  const own: Html[] = []
  const samples: Html[] = []
  await inSlices(cards, (one) => (one.sample === undefined ? own : samples).push(card(one, language, when)))
  return html`
<h1>${texts.drawings}</h1>
<ul class="cards">
<li class="card new"><form method="post" action="/drawings"><label class="picture">${icon('M12 4v16M4 12h16', 24)}
<span><input name="name" maxlength="200" placeholder="${texts.name}" aria-label="${texts.name}" required>
<button>${texts.create}</button></span></label></form><b>${texts.create}</b><p class="aside">${texts.empty}</p>
${own}
</ul>
${samples.length ? html`<h2>${texts.samples}</h2><ul class="cards">${samples}</ul>` : undefined}`
}

/** What concerns accounts, at the right end of the header. */
export const accountTools = (user: User, isOwner: boolean, texts: PageTexts): Html => html`
${
  isOwner
    ? html`<details name="open" class="menu"><summary>${texts.addColleague}</summary>
<form method="post" action="/accounts" class="upright">
<input name="account" maxlength="100" placeholder="${texts.accountName}" aria-label="${texts.accountName}" required>
<button>${texts.addAccount}</button></form></details>`
    : undefined
}
<details name="open" class="menu"><summary>${user.displayName} ▾</summary>
<div><p class="aside">${texts.signedInAs.replace('{name}', () => user.displayName)}</p>
<p><a href="/password">${texts.changePassword}</a>
<p><a href="/login">${texts.signInElse}</a>
<form method="post" action="/logout"><button>${texts.signOut}</button></form></div></details>`
