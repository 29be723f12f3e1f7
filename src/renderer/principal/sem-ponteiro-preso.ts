// The brain only orbits under the pointer: nothing in the window may confine it. Runs before every other script.
for (const nome of ['requestPointerLock', 'webkitRequestPointerLock', 'setCapture'])
  Object.defineProperty(Element.prototype, nome, { value: () => {}, configurable: true, writable: true })

// the graphics process makes its first context while the page is laid out: whoever asks who draws then needn't wait for it
window.__primeiroContexto = document.createElement('canvas').getContext('webgl')

export {}
