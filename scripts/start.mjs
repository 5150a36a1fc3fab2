// `npm start`: installs, builds, starts the drawing server and shows the editor to the person at this machine.
import { randomBytes } from 'node:crypto'
import { createInterface } from 'node:readline'
import { buildProgram, installPackages, openInBrowser, startServer, tellEntrance } from './prepare.mjs'

installPackages()
buildProgram()

// Signs the owner in once; the server takes it out of the address at once.
const ticket = randomBytes(24).toString('base64url')
const server = startServer(ticket)
createInterface({ input: server.stdout }).on('line', (line) => {
  console.log(line)
  const address = /^Velmora CAD: (http\S+)/.exec(line)?.[1]
  if (!address) return
  const entrance = `${address.replace(/\/$/, '')}/enter?ticket=${ticket}`
  if (!openInBrowser(entrance)) tellEntrance(entrance)
})
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal))
server.on('exit', (code) => process.exit(code ?? 0))
