import { defineConfig } from 'vitest/config';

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
          // Pictures and grounds take seconds, and longer on a busy machine.
          testTimeout: 180_000,
          hookTimeout: 180_000,
        },
      },
      {
        // Journeys open a browser each: a few at a time, or they starve one another.
        test: {
          name: 'page',
          disableConsoleIntercept: true,
          include: ['tests/page/**/*.test.ts'],
          testTimeout: 180_000,
          hookTimeout: 180_000,
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
