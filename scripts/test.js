/*
 * Runs the type and style checks alongside the tests and adds everything up to one count, which
 * decides the exit code. Installation comes first, and vitest is imported only after it.
 */
import { exec } from 'node:child_process';
import { installChromium, installPackages, ROOT } from './setup.js';

/** What must hold besides the tests. */
const CHECKS = {
  Types: 'tsc -b',
  'Format, lint and import direction': 'biome check --error-on-warnings .',
};

/**
 * @param {string} command
 * @returns {Promise<string | undefined>} What it printed, if it failed.
 */
function findFaults(command) {
  return new Promise((resolve) => {
    // Resolves on failure too, so a failing check becomes text to report and the other results
    // still count.
    exec(`npx ${command}`, { cwd: ROOT }, (failure, stdout, stderr) => resolve(failure ? stdout + stderr : undefined));
  });
}

async function runTests() {
  const { startVitest } = await import('vitest/node');
  const { state } = await startVitest('test', [], { root: ROOT, watch: false });
  const modules = state.getTestModules();
  const results = modules.flatMap((module) => [...module.children.allTests()].map((test) => test.result().state));
  // A file or suite can fail outside its tests, for example in a hook; no test result would show
  // that.
  const broken = modules.flatMap((module) =>
    [module, ...module.children.allSuites()].filter((it) => it.errors().length),
  );
  return {
    passed: results.filter((result) => result === 'passed').length,
    failed: results.filter((result) => result === 'failed').length + broken.length + state.getUnhandledErrors().length,
  };
}

installPackages();
await installChromium();

/**
 * The commands start here and run during the tests; their results are collected afterwards.
 */
const checks = Object.entries(CHECKS).map(async ([name, command]) => ({ name, faults: await findFaults(command) }));
let { passed, failed } = await runTests();
for (const { name, faults } of await Promise.all(checks)) {
  if (faults === undefined) continue;
  console.log(`\n${name}: failed\n${faults}`);
  failed += 1;
}
console.log(`${passed} passed, ${failed} failed`);
process.exit(failed ? 1 : 0);
