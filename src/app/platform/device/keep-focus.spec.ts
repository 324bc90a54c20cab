import { keepFocusIn } from './keep-focus.ts';

const nextFrame = () => new Promise(requestAnimationFrame);

it.each([
  ['the last button in its place', false, '+'],
  ['what the user has chosen meanwhile', true, 'menu'],
])('after the pressed button is replaced, the focus is on %s', async (_, hasMovedOn, focused) => {
  document.body.innerHTML = '<button>menu</button><div><button>add</button></div>';
  const [menu, add] = document.querySelectorAll('button');
  add!.focus();
  keepFocusIn(add!.parentElement);
  add!.outerHTML = '<p><button>-</button><button>+</button></p>';
  if (hasMovedOn) menu!.focus();
  await nextFrame();
  await nextFrame();
  expect(document.activeElement?.textContent).toBe(focused);
});
