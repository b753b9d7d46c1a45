// Makes assets/VendaroMaps/russia.bytes, the land and waters of the country map, from waters.txt and the outlines
// of Natural Earth (public domain). Needed only when either changes:
//
//     npm install --no-save world-atlas topojson-client earcut && node make_land.js
//
// The file, little-endian: for land and for lakes a count of points, the points (x, y of 16 bits) and a count of
// triangles with their corners (16 bits each); then a count of lines, each with its kind (0 shore, 1 and 2 rivers),
// its count of points and the points. All counts have 32 bits. A coordinate c of the map is (c + 0.05) / 1.1 * 65535.
const fs = require('fs'), path = require('path');
const topojson = require('topojson-client');
const earcut = require('earcut').default || require('earcut');

const margin = 0.04, fine = 0.0003, smallest = 5e-6;
function geo(lon, lat) {  // as MapView::Geo
    const angle = (lon - 100) * Math.PI / 180 * 0.72, r = 90 - lat;
    return [(r * Math.sin(angle) + 35.554771) / 64.160339, (-r * Math.cos(angle) + 59.619919) / 64.160339];
}

// Douglas and Peucker: what bends less than `fine` goes. Points carry a third value, true on the seam at 180°.
function thin(points) {
    const keep = new Uint8Array(points.length), stack = [[0, points.length - 1]];
    keep[0] = keep[points.length - 1] = 1;
    while (stack.length) {
        const [a, b] = stack.pop(), [ax, ay] = points[a], [bx, by] = points[b];
        const length = Math.hypot(bx - ax, by - ay);
        let far = 0, at = -1;
        for (let i = a + 1; i < b; i++) {
            const [x, y] = points[i];
            const d = length < 1e-9 ? Math.hypot(x - ax, y - ay)
                                    : Math.abs((bx - ax) * (ay - y) - (ax - x) * (by - ay)) / length;
            if (d > far) far = d, at = i;
        }
        if (far > fine) keep[at] = 1, stack.push([a, at], [at, b]);
    }
    return points.filter((_, i) => keep[i]);
}

function clip(ring) {  // against the four sides in turn
    const low = -margin, high = 1 + margin;
    for (const [axis, limit, sign] of [[0, low, 1], [0, high, -1], [1, low, 1], [1, high, -1]]) {
        const inside = p => (p[axis] - limit) * sign >= 0, result = [];
        ring.forEach((p, i) => {
            const before = ring[(i + ring.length - 1) % ring.length];
            if (inside(p) !== inside(before)) {
                const t = (limit - before[axis]) / (p[axis] - before[axis]);
                const cut = [0, 1].map(k => before[k] + (p[k] - before[k]) * t);
                cut[axis] = limit;
                result.push([...cut, false]);
            }
            if (inside(p)) result.push(p);
        });
        ring = result;
        if (!ring.length) break;
    }
    return ring;
}

// The map ends at 30° west: what lies beyond the 180th meridian follows on from it. Greenland is the last in the west.
function unrolled(ring) {
    let turn = ring.every(([lon]) => lon < -30) ? 360 : 0, before = ring[0][0];
    const result = ring.map(([lon, lat]) => {
        if (Math.abs(lon - before) > 180) turn += lon < before ? 360 : -360;
        before = lon;
        return [lon + turn, lat];
    });
    const middle = result.reduce((sum, [lon]) => sum + lon, 0) / result.length;
    return middle < -60 ? result.map(([lon, lat]) => [lon + 360, lat]) : result;
}

const area = ring => Math.abs(ring.reduce((sum, p, i) => {
    const q = ring[(i + 1) % ring.length];
    return sum + p[0] * q[1] - q[0] * p[1];
}, 0)) / 2;

function rounded(points, closed, steps) {  // through all points (Catmull and Rom)
    const n = points.length, at = i => closed ? points[(i + n) % n] : points[Math.min(Math.max(i, 0), n - 1)];
    const result = [];
    for (let i = 0; i < (closed ? n : n - 1); i++)
        for (let s = 0; s < steps; s++) {
            const t = s / steps, [a, b, c, d] = [at(i - 1), at(i), at(i + 1), at(i + 2)];
            result.push([0, 1].map(k => 0.5 * (2 * b[k] + (c[k] - a[k]) * t +
                (2 * a[k] - 5 * b[k] + 4 * c[k] - d[k]) * t * t + (3 * b[k] - a[k] - 3 * c[k] + d[k]) * t * t * t)));
        }
    if (!closed) result.push(points[n - 1]);
    return result;
}

const lines = [];
function mesh() { return {points: [], triangles: []}; }
function addPolygon(mesh, rings) {
    const flat = [], holes = [];
    rings.forEach((ring, i) => {
        if (i) holes.push(flat.length / 2);
        ring.forEach(p => flat.push(p[0], p[1]));
    });
    const first = mesh.points.length;
    for (let i = 0; i < flat.length; i += 2) mesh.points.push([flat[i], flat[i + 1]]);
    earcut(flat, holes).forEach(i => mesh.triangles.push(first + i));
}
const onSide = (p, q) => [0, 1].some(k => p[k] === q[k] && (p[k] === -margin || p[k] === 1 + margin));
function addShore(ring) {  // without the sides of the map and the seam
    let line = [];
    const end = () => { if (line.length > 1) lines.push({kind: 0, points: line}); line = []; };
    for (let i = 0; i <= ring.length; i++) {
        const p = ring[i % ring.length], before = line[line.length - 1];
        if (before && (onSide(before, p) || (before[2] && p[2]))) end();
        line.push(p);
    }
    end();
}

const land = mesh(), lakes = mesh();
const world = JSON.parse(fs.readFileSync(require.resolve('world-atlas/land-10m.json')));
for (const feature of topojson.feature(world, world.objects.land).features)
    for (const polygon of feature.geometry.type === 'Polygon' ? [feature.geometry.coordinates] : feature.geometry.coordinates) {
        if (polygon[0].every(([, lat]) => lat < 0)) continue;
        const rings = polygon.map(ring => clip(thin(unrolled(ring).map(([lon, lat]) =>
            [...geo(lon, lat), Math.abs(lon) === 180])).slice(0, -1)))
            .filter(ring => ring.length > 2 && area(ring) > smallest);
        if (!rings.length) continue;
        addPolygon(land, rings);
        rings.forEach(addShore);
    }

for (const row of fs.readFileSync(path.join(__dirname, 'waters.txt'), 'utf8').split('\n')) {
    if (!row || row.startsWith('#')) continue;
    const [kind, , ...bends] = row.split(' ');
    const points = bends.map(bend => geo(...bend.split(',').map(Number)));
    if (kind === 'lake') {
        const ring = rounded(points, true, 4);
        addPolygon(lakes, [ring]);
        lines.push({kind: 0, points: [...ring, ring[0]]});
    } else
        lines.push({kind: Number(kind.slice(-1)), points: thin(rounded(points, false, 6))});
}

const bytes = [];
const put16 = v => bytes.push(v & 255, v >> 8 & 255), put32 = v => { put16(v); put16(v >>> 16); };
const putPoint = p => [0, 1].forEach(k => put16(Math.round(Math.min(Math.max((p[k] + 0.05) / 1.1, 0), 1) * 65535)));
for (const {points, triangles} of [land, lakes]) {
    if (points.length > 65535) throw new Error('Too many points: raise `fine`');
    put32(points.length);
    points.forEach(putPoint);
    put32(triangles.length / 3);
    triangles.forEach(put16);
}
put32(lines.length);
for (const {kind, points} of lines) {
    put32(kind);
    put32(points.length);
    points.forEach(putPoint);
}
const folder = path.join(__dirname, '../../assets/VendaroMaps');
fs.mkdirSync(folder, {recursive: true});
fs.writeFileSync(path.join(folder, 'russia.bytes'), Buffer.from(bytes));
console.log(land.points.length, 'points of land,', land.triangles.length / 3, 'triangles,',
    lines.reduce((n, line) => n + line.points.length, 0), 'of lines,', bytes.length, 'bytes');
