let at = 0;
const note = () => {
  at = Date.now();
};

for (const event of ['pointerdown', 'wheel', 'touchmove', 'keydown']) {
  window.addEventListener(event, note, { capture: true, passive: true });
}

/** When the listener last did something with the page: until then it doesn't scroll by itself. */
export const lastInteractionAt = (): number => at;
