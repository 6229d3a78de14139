/** Text out of pictures. */
export { qtOcr } from './dialog';
