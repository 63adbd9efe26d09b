/** Designs that users keep and share. */
import type { Account } from '../../accounts';
import { type Design, designsOf, publicDesigns } from '../../people/shared-designs';
import { type Call, Refusal, routes } from '../../routing';

const LONGEST_NAME = 40;
const FIRST_ID = 5000;

const likesOf = ({ fans, likedBy }: Design) => fans + likedBy.size;

const answer = (design: Design, account: Account) => ({
  id: design.id,
  name: design.name,
  data: design.data,
  is_public: design.isPublic,
  author: design.author,
  uses: design.uses,
  likes: likesOf(design),
  liked: design.likedBy.has(account.id),
  mine: design.owner === account.id,
});

function findDesign({ world, account, params }: Call<'id'>): Design {
  const known = [...designsOf(world), ...publicDesigns(world, account)];
  const design = known.find(({ id }) => String(id) === params.id);
  if (!design) throw new Refusal('Design nicht gefunden', 404);
  return design;
}

function ownDesign(call: Call<'id'>): Design {
  const design = findDesign(call);
  if (design.owner !== call.account.id) throw new Refusal('Das ist nicht dein Design', 403);
  return design;
}

export const themeRoutes = routes({
  'GET /api/themes/community': ({ world, account, query }) => {
    const wanted = (query.get('q') ?? '').toLowerCase();
    const found = publicDesigns(world, account).filter(({ name, author }) =>
      `${name}\n${author}`.toLowerCase().includes(wanted),
    );
    const rank = query.get('sort') === 'new' ? ({ id }: Design) => id : likesOf;
    const themes = found.toSorted((one, other) => rank(other) - rank(one));
    return { themes: themes.map((design) => answer(design, account)) };
  },

  'GET /api/themes/mine': ({ world, account }) => ({
    themes: designsOf(world)
      .filter(({ owner }) => owner === account.id)
      .map((design) => answer(design, account)),
  }),

  'POST /api/themes': ({ world, account, body }) => {
    const name = body.text('name').trim();
    const { data } = body.record;
    if (!name || name.length > LONGEST_NAME) throw new Refusal('Der Name muss 1 bis 40 Zeichen haben');
    if (!(data instanceof Object)) throw new Refusal('Das Design fehlt');
    const designs = designsOf(world);
    const id = Math.max(FIRST_ID, ...designs.map((design) => design.id)) + 1;
    designs.push({
      id,
      name,
      data: { ...data },
      uses: 0,
      fans: 0,
      likedBy: new Set(),
      owner: account.id,
      author: account.name,
      description: body.text('description'),
      isPublic: body.flag('public'),
    });
    return { id };
  },

  'POST /api/themes/:id/like': (call) => {
    const design = findDesign(call);
    const { id } = call.account;
    if (!design.likedBy.delete(id)) design.likedBy.add(id);
    return { liked: design.likedBy.has(id), likes: likesOf(design) };
  },

  'POST /api/themes/:id/update': (call) => {
    ownDesign(call).isPublic = call.body.flag('public');
    return {};
  },

  'POST /api/themes/:id/delete': (call) => {
    const designs = designsOf(call.world);
    designs.splice(designs.indexOf(ownDesign(call)), 1);
    return {};
  },

  'POST /api/themes/:id/use': (call) => {
    findDesign(call).uses++;
    return {};
  },
});
