/** Ideas for shorts. Whoever has none finds one here, without asking anybody. */
export { THIS_THAT_PAIRS, THIS_THAT_SEARCH, WYR_PAIRS, WYR_SEARCH } from './choices';
export { DAY100_LIST, EXPECT_REAL_LIST, THEN_NOW_LIST } from './comparisons';
export { EASY_HARD_LISTS } from './easy-hard';
export { FACT_LISTS } from './facts';
export { FLAG_LISTS } from './flags';
export { GUESS_LISTS, PRICE_LIST } from './guessing';
export { readNoted } from './notation';
export { RANK_TOPICS } from './ranking-topics';
export { VS_ROUNDS } from './versus';
