// Makes the files of assets/VendaroMaps from waters.txt and the outlines of Natural Earth (public domain): russia.bytes,
// the land and waters of the country map, and war_cells.bytes, which city a place belongs to. Needed only when those
// change, or the cities:
//
//     npm install --no-save world-atlas topojson-client earcut && node make_land.js
//
// The file, little-endian: for land and for lakes a count of points, the points (x, y of 16 bits) and a count of
// triangles with their corners (16 bits each); then a count of lines, each with its kind (0 shore, 1 and 2 rivers,
// 3 the country's border on land, 4 ways of ships), its count of points and the points; last the country itself, as
// land is. All counts have 32 bits. A coordinate c of the map is (c + 0.05) / 1.1 * 65535.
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
        lines.push({kind: kind === 'way' ? 4 : Number(kind.slice(-1)), points: thin(rounded(points, false, 6))});
}

const country = mesh();
const countries = JSON.parse(fs.readFileSync(require.resolve('world-atlas/countries-10m.json')));
const own = country => country.properties.name === 'Russia';
for (const border of topojson.mesh(countries, countries.objects.countries, (a, b) => a !== b && (own(a) || own(b))).coordinates)
    lines.push({kind: 3, points: thin(border.map(([lon, lat]) => geo(lon, lat)))});

const ownLand = topojson.feature(countries, countries.objects.countries.geometries.find(own)).geometry.coordinates;
for (const polygon of ownLand) {
    const rings = polygon.map(ring => clip(thin(unrolled(ring).map(([lon, lat]) =>
        [...geo(lon, lat), Math.abs(lon) === 180])).slice(0, -1))).filter(ring => ring.length > 2 && area(ring) > smallest);
    if (rings.length) addPolygon(country, rings);
}

const bytes = [];
const put16 = v => bytes.push(v & 255, v >> 8 & 255), put32 = v => { put16(v); put16(v >>> 16); };
const putPoint = p => [0, 1].forEach(k => put16(Math.round(Math.min(Math.max((p[k] + 0.05) / 1.1, 0), 1) * 65535)));
function putMesh({points, triangles}) {
    if (points.length > 65535) throw new Error('Too many points: raise `fine`');
    put32(points.length);
    points.forEach(putPoint);
    put32(triangles.length / 3);
    triangles.forEach(put16);
}
[land, lakes].forEach(putMesh);
put32(lines.length);
for (const {kind, points} of lines) {
    put32(kind);
    put32(points.length);
    points.forEach(putPoint);
}
putMesh(country);
const folder = path.join(__dirname, '../../assets/VendaroMaps');
fs.mkdirSync(folder, {recursive: true});
fs.writeFileSync(path.join(folder, 'russia.bytes'), Buffer.from(bytes));
console.log(land.points.length, 'points of land,', land.triangles.length / 3, 'triangles,',
    lines.reduce((n, line) => n + line.points.length, 0), 'of lines,', bytes.length, 'bytes');

// Whose cell ------------------------------------------------------------------------------------------------
//
// 1024 × 1024 cells, the northernmost row first: "WC1", width and height (16 bits), then runs of a region's index,
// or 255 for none, and how many cells it has (16 bits).
const cells = 1024, nobody = 255, shore = 0.008;  // so near to a city also what the outline leaves to the sea is land

// The cities, from the game's own tables
const source = name => fs.readFileSync(path.join(__dirname, '../../src/Game', name), 'utf8');
const number = '(-?[\\d.]+)f?';
const towns = [...source('Tables/DataRegions.cpp').matchAll(new RegExp(`${number}, ${number}\\},$`, 'gm'))]
    .map(([, lon, lat]) => geo(Number(lon), Number(lat)));
const people = source('War/Cities.cpp').match(/PopK\{([^}]*)\}/)[1].replace(/\/\/.*/g, '').match(/\d+/g).map(Number);
if (towns.length !== people.length) throw new Error(`${towns.length} cities, but the people of ${people.length}`);

const inside = Array.from({length: cells}, () => new Uint8Array(cells));
function fill(rings) {  // what lies between an odd and an even edge of a row
    for (let row = 0; row < cells; row++) {
        const y = (row + 0.5) / cells, edges = [];
        for (const ring of rings)
            ring.forEach(([x, top], i) => {
                const [x2, low] = ring[(i + 1) % ring.length];
                if (top > y !== low > y) edges.push(x + (y - top) / (low - top) * (x2 - x));
            });
        edges.sort((a, b) => a - b);
        for (let i = 0; i + 1 < edges.length; i += 2)
            for (let x = Math.max(0, Math.ceil(edges[i] * cells - 0.5)); x < Math.min(cells, edges[i + 1] * cells - 0.5); x++)
                inside[row][x] = 1;
    }
}
for (const polygon of ownLand) fill(polygon.map(ring => unrolled(ring).map(([lon, lat]) => geo(lon, lat))));

// Large cities reach somewhat farther, or the capital would vanish among its suburbs.
const reach = people.map(thousands => 0.0005 * Math.sqrt(thousands / 1000));
function ownerOf(column, row) {
    const x = (column + 0.5) / cells, y = (row + 0.5) / cells;
    let owner = nobody, least = Infinity, nearest = Infinity;
    towns.forEach(([tx, ty], i) => {
        const distance = Math.hypot(tx - x, ty - y);
        nearest = Math.min(nearest, distance);
        if (distance - reach[i] < least) least = distance - reach[i], owner = i;
    });
    return inside[row][column] || nearest < shore && onLand(x, y) ? owner : nobody;
}
function onLand(x, y) {
    const {points, triangles} = land;
    for (let i = 0; i < triangles.length; i += 3) {
        const sides = [0, 1, 2].map(k => {
            const [a, b] = [points[triangles[i + k]], points[triangles[i + (k + 1) % 3]]];
            return (b[0] - a[0]) * (y - a[1]) - (b[1] - a[1]) * (x - a[0]) >= 0;
        });
        if (sides[0] === sides[1] && sides[1] === sides[2]) return true;
    }
    return false;
}
const owners = Array.from({length: cells}, (_, row) => Uint8Array.from({length: cells}, (_, column) => ownerOf(column, row)));
towns.forEach(([x, y], i) => owners[Math.floor(y * cells)][Math.floor(x * cells)] = i);

const grid = owners.reverse().flatMap(row => [...row]), runs = [0x57, 0x43, 0x31, 0, cells >> 8, 0, cells >> 8];
for (let i = 0, from = 0; i <= grid.length; i++)
    if (i === grid.length || grid[i] !== grid[from] || i - from === 65535) {
        runs.push(grid[from], i - from & 255, i - from >> 8);
        from = i;
    }
fs.writeFileSync(path.join(folder, 'war_cells.bytes'), Buffer.from(runs));
console.log(new Set(grid).size - 1, 'cities have cells,', runs.length, 'bytes');
