/** Review links: a copy that friends can watch, and what they say of it. */
import '../publish.css';

export { vReviews } from './comments';
export { vShareReview } from './share';
