import { mustBe } from './refusal.ts'

/** The file and what is said of it. */
const MOST_PARTS = 20
const MOST_HEADERS = 16 * 1024

/** Browsers write these signs so, since they would end the name. */
const signs: Record<string, string> = { '%22': '"', '%0D': '\r', '%0A': '\n' }
const plain = (name: string) => name.replace(/%(22|0D|0A)/gi, (code) => signs[code.toUpperCase()])

/** A form that has come in as a whole, without copying it more often than its files need. */
export function readForm(body: Buffer, contentType = ''): FormData {
  const boundary = /\bboundary="?([^";]{1,70})"?/i.exec(contentType)?.[1]
  mustBe(boundary, 'body')
  const border = Buffer.from(`\r\n--${boundary}`)
  const form = new FormData()
  // The first border lacks the line end before it.
  let at = body.indexOf(border.subarray(2)) + border.length - 2
  mustBe(at === border.length - 2, 'body')
  for (let count = 0; body.toString('latin1', at, at + 2) !== '--'; count++) {
    const start = body.subarray(at, at + MOST_HEADERS).indexOf('\r\n\r\n')
    const end = start < 0 ? -1 : body.indexOf(border, at + start + 4)
    mustBe(end >= 0 && count < MOST_PARTS, 'body')
    const headers = body.toString('utf8', at, at + start)
    const content = body.subarray(at + start + 4, end)
    const name = /\bname="([^"]*)"/i.exec(headers)?.[1]
    mustBe(name !== undefined, 'body')
    const file = /\bfilename="([^"]*)"/i.exec(headers)?.[1]
    if (file === undefined) form.append(plain(name), content.toString())
    else {
      const type = /^content-type: *(.*)$/im.exec(headers)?.[1] ?? ''
      form.append(plain(name), new File([content as Buffer<ArrayBuffer>], plain(file), { type }))
    }
    at = end + border.length
  }
  return form
}
