/** "1,305,847", in whatever language the browser is. */
export const formatCount = (count: number): string => count.toLocaleString('en');
