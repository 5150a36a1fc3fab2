// Loaded into a drawing server with `--import`: tells for how long its thread served nobody else, and with what. Time in
// which other programs had the processor doesn't count.
import { subscribe } from 'node:diagnostics_channel'
import { readFileSync, writeFileSync } from 'node:fs'
import { Session } from 'node:inspector'

const file = process.env.THREAD_REPORT
const LOOK = 5
const LONG = 50

/** Milliseconds for which the thread had work and no processor, where the system counts them. */
function starved() {
  try {
    return Number(readFileSync(`/proc/self/task/${process.pid}/schedstat`, 'utf8').split(' ')[1]) / 1e6
  } catch {
    return 0
  }
}

/** By the clock of the profile. */
const now = () => Number(process.hrtime.bigint() / 1000n)

function watch() {
  const session = new Session()
  session.connect()
  session.post('Profiler.enable')
  session.post('Profiler.start')
  const turns = []
  let last = { at: now(), starved: starved() }
  setInterval(() => {
    const next = { at: now(), starved: starved() }
    const time = (next.at - last.at) / 1000 - LOOK - (next.starved - last.starved)
    if (time > LONG) turns.push({ time: Math.round(time), from: last.at, to: next.at })
    last = next
  }, LOOK).unref()
  process.once('exit', () =>
    session.post('Profiler.stop', (_, { profile }) => {
      turns.sort((a, b) => b.time - a.time)
      const report = turns.slice(0, 10).map(({ time, from, to }) => ({ time, work: workIn(profile, from, to) }))
      writeFileSync(file, JSON.stringify(report))
    }),
  )
}

/** The functions that took most of a time, each with those that called it. */
function workIn({ nodes, samples, timeDeltas, startTime }, from, to) {
  const byId = new Map(nodes.map((node) => [node.id, node]))
  const callers = new Map(nodes.flatMap(({ id, children = [] }) => children.map((child) => [child, id])))
  const nameOf = (id) => {
    const names = []
    for (let at = id; at && names.length < 5; at = callers.get(at)) {
      const { functionName } = byId.get(at).callFrame
      if (functionName && functionName !== '(root)') names.push(functionName)
    }
    return names.join(' < ')
  }
  const times = new Map()
  let at = startTime
  for (const [i, id] of samples.entries()) {
    at += timeDeltas[i]
    if (at < from || at > to) continue
    const name = nameOf(id)
    times.set(name, (times.get(name) ?? 0) + timeDeltas[i] / 1000)
  }
  const most = [...times].sort((a, b) => b[1] - a[1]).slice(0, 3)
  return most.map(([name, time]) => `${Math.round(time)} ms ${name}`)
}

// Until the first request nobody waits. Programs that the server starts load this as well.
if (file && /server[\\/]main\.js$/.test(process.argv[1] ?? '')) {
  let isWatched = false
  subscribe('http.server.request.start', () => {
    if (!isWatched) watch()
    isWatched = true
  })
}
