import { defineConfig } from 'vitest/config';

// Guards against tests that hang, no measures: a machine may be ten times as busy as another.
const PATIENCE = {
  testTimeout: 1_200_000,
  hookTimeout: 1_200_000,
  expect: { poll: { timeout: 120_000 } },
};

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'lois',
          // A line still on its way to the reporter when a worker closes fails the whole run.
          disableConsoleIntercept: true,
          include: ['**/*.test.ts'],
          exclude: ['node_modules/**', 'tests/**'],
          ...PATIENCE,
        },
      },
      {
        // Journeys open a browser each: a few at a time, or they starve one another.
        test: {
          name: 'page',
          // A journey that runs alone must not drive yesterday's game.
          globalSetup: 'tests/outils/construit-avant.ts',
          disableConsoleIntercept: true,
          include: ['tests/page/**/*.test.ts'],
          ...PATIENCE,
          testTimeout: 600_000,
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
