// The brain only orbits under the pointer: nothing in the window may confine it. Runs before every other script.
for (const nome of ['requestPointerLock', 'webkitRequestPointerLock', 'setCapture'])
  Object.defineProperty(Element.prototype, nome, { value: () => {}, configurable: true, writable: true })

export {}
