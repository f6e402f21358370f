import { BaseSequencer } from 'vitest/node';

/**
 * The tests in tests/ run whole programs. Begun last, they would keep one core busy for a minute while the others have nothing
 * to do.
 */
export class LongestFirst extends BaseSequencer {
  async sort(files) {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }) => moduleId.includes('/tests/');
    return [...sorted.filter(isLong), ...sorted.filter((each) => !isLong(each))];
  }
}
