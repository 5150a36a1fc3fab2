import { relative } from 'node:path'
import { createVitest, parseCLI } from 'vitest/node'
import { root } from './prepare.mjs'

/** So many files that fail twice say enough. */
const ENOUGH = 3

/** What has to run again: files with the tests that failed in them, or whole when something else went wrong there. */
function failures({ testModules, unhandledErrors }) {
  const strays = new Set(unhandledErrors.map((error) => error.VITEST_TEST_PATH))
  return testModules
    .filter((module) => strays.has(module.moduleId) || module.state() === 'failed')
    .map((module) => {
      const tests = [...module.children.allTests('failed')]
      const isWhole = !tests.length || strays.has(module.moduleId) || module.errors().length > 0
      return { module, tests: isWhole ? undefined : tests }
    })
}

const nameOf = ({ module, tests }) =>
  [relative(root, module.moduleId), ...(tests ?? []).map((test) => `    ${test.fullName}`)].join('\n')

/**
 * Runs the tests. A busy machine can make one fail that is right, so what fails runs once more at the end, by itself, and
 * only then counts as failed. What passes then is named in the last lines, for somebody to look whether the test or the
 * program was at fault. Resolves to whether all is well.
 */
export async function runTests(args) {
  const { filter, options } = parseCLI(['vitest', 'run', ...args])
  const vitest = await createVitest('test', { ...options, watch: false })
  const passed = []
  const failed = []
  let isLost = false
  try {
    const first = await vitest.start(filter)
    const again = failures(first)
    // Nobody knows where such an error comes from, so it can't be tried again.
    isLost = first.unhandledErrors.some(
      (error) => !again.some(({ module }) => module.moduleId === error.VITEST_TEST_PATH),
    )
    if (again.length) console.log(`\nOnce more, one after the other: ${again.length} of the files`)
    for (const failure of again) {
      const { module, tests } = failure
      const isTried = failed.length < ENOUGH
      const specification = module.project.createSpecification(module.moduleId, { testIds: tests?.map(({ id }) => id) })
      const result = isTried && (await vitest.runTestSpecifications([specification]))
      const isRight =
        result && !result.unhandledErrors.length && !failures(result).some((f) => f.module.moduleId === module.moduleId)
      ;(isRight ? passed : failed).push(failure)
    }
  } finally {
    await vitest.close()
  }
  if (passed.length)
    console.log(
      `\nFailed beside others and passed alone. Is the test at fault, or the program?\n${passed.map(nameOf).join('\n')}`,
    )
  if (failed.length) console.log(`\nFailed:\n${failed.map(nameOf).join('\n')}`)
  return !isLost && !failed.length
}
