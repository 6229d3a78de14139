/** Commands that change what lies on the timeline. */
export {};
